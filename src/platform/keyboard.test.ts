import { expect, test } from 'vitest'
import { coverPage } from '@/testing/softKeyboard'
import { dropLostCarets, hideKeyboard, keyboardHeight, watchKeyboardHeight } from './keyboard'

test('tells how much of the page the keyboard covers', () => {
  const heights: number[] = []
  const stop = watchKeyboardHeight((height) => heights.push(height))
  for (const [covered, scale] of [
    [56, 1], // a bar of the browser
    [300, 1],
    [300, 2], // the user looks closer
    [340, 1],
    [0, 1],
  ] as const) {
    coverPage(covered, scale)
  }
  stop()
  coverPage(300)
  expect(heights).toEqual([300, 340, 0])
  expect(keyboardHeight()).toBe(300)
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
  second.focus()
  expect(getSelection()?.type).toBe('Caret')
  second.remove()
  expect(getSelection()?.type).toBe('None')
  first.focus()
  expect(first.selectionStart).toBe(2)
})
