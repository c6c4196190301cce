/*
 * Sets the visible part of the page with `coverPage` and checks what the functions make of it,
 * then tries focus and caret on real fields. A covered height stays until the next `coverPage`, so
 * it can reach into the test that follows.
 */
import { expect, test } from 'vitest'
import { coverPage } from '@/testing/softKeyboard'
import {
  dropLostCarets,
  hideKeyboard,
  keyboardHeight,
  pageShift,
  watchKeyboardHeight,
} from './keyboard'

test('tells how much of the page the keyboard covers', () => {
  const heights: number[] = []
  const stop = watchKeyboardHeight((height) => heights.push(height))
  coverPage(56) // a bar of the browser
  coverPage(300)
  // At scale 2 the visible part is half as high, but height times scale stays the same: nothing
  // new to tell.
  coverPage(300, { scale: 2 }) // the user looks closer
  coverPage(340)
  coverPage(0)
  stop()
  coverPage(300)
  // 56 is below the 120 px of the lowest keyboard, so it counts as 0, the height at the start, and
  // isn't told.
  expect(heights).toEqual([300, 340, 0])
  expect(keyboardHeight()).toBe(300)
})

test('tells how far the browser has moved the page for it', () => {
  const shiftAt = (...page: Parameters<typeof coverPage>) => {
    coverPage(...page)
    return pageShift()
  }
  expect(shiftAt(300, { shift: 200 })).toBe(200)
  // Who looks closer moves the page themselves, and a bar of the browser isn't a keyboard.
  expect(shiftAt(300, { shift: 200, scale: 2 })).toBe(0)
  expect(shiftAt(56, { shift: 20 })).toBe(0)
  coverPage(0)
})

test('hiding it takes the focus from a field only', () => {
  const field = document.createElement('textarea')
  const button = document.createElement('button')
  document.body.append(field, button)
  field.focus()
  hideKeyboard()
  expect(document.activeElement).toBe(document.body)
  button.focus()
  hideKeyboard()
  expect(document.activeElement).toBe(button)
})

test('no caret stays behind when its field is gone, and one that is left keeps its place', () => {
  dropLostCarets()
  const first = document.createElement('input')
  const second = document.createElement('textarea')
  document.body.append(first, second)
  first.value = 'words'
  first.focus()
  first.setSelectionRange(2, 2)
  // Takes the caret from `first` as well, yet a field remembers its own selection: the 2 is still
  // there at the end.
  second.focus()
  expect(getSelection()?.type).toBe('Caret')
  second.remove()
  expect(getSelection()?.type).toBe('None')
  first.focus()
  expect(first.selectionStart).toBe(2)
})
