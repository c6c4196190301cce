/*
 * Pins down how themes are derived: which tokens a team space or a chat changes, and which custom
 * properties come out. Comparing only the differences also catches a token that changes by
 * accident.
 */
import { expect, test } from 'vitest'
import {
  personalWorkspaceTheme,
  resolveWorkspaceTheme,
  themeCssVariables,
  withChatTheme,
  type WorkspaceTheme,
} from './workspaceTheme'

const personal = resolveWorkspaceTheme('personal')
const team = resolveWorkspaceTheme('team')

/**
 * Gives the tokens of `to` whose value differs, with the new value. A token that `to` lacks would
 * go unnoticed.
 */
function changes(from: WorkspaceTheme, to: WorkspaceTheme) {
  const before = new Map(Object.entries(from))
  return Object.fromEntries(
    Object.entries(to).filter(([token, value]) => before.get(token) !== value),
  )
}

test('a team space has an accent and a picture of its own', () => {
  expect(changes(personal, team)).toEqual({
    accent: '#1062ED',
    accentSoft: '#EDF3FF',
    emptyImage: '/static/public/empty-team.png',
  })
  expect(resolveWorkspaceTheme('')).toEqual(team)

  const green = { accent: '#067A46', accentSoft: '#ECFDF3', onAccent: '#F0FBF0' }
  expect(resolveWorkspaceTheme('team', green)).toMatchObject(green)
  // The personal space ignores an accent set, even one passed explicitly.
  expect(resolveWorkspaceTheme('personal', green)).toEqual(personal)
})

test('each caller gets a theme of its own', () => {
  expect(personal).toEqual(personalWorkspaceTheme)
  // The same content but another object, so a change to one result can't reach the shared
  // constant.
  expect(personal).not.toBe(personalWorkspaceTheme)
})

test('a chat is white, its message field grey', () => {
  // The two backgrounds come from other tokens: the chat takes `surface`, and its message field
  // takes the former chat background.
  expect(changes(personal, withChatTheme(personal))).toEqual({
    chatBackground: '#FFFFFF',
    chatComposerBackground: '#F4F4F6',
    chatInputShadow: 'rgba(34, 40, 47, 0.14)',
  })
})

test('styles find every colour under its names', () => {
  const properties = themeCssVariables(team)
  // Of 65 tokens, two have no property, which leaves 63. `background` and `muted` add one extra
  // name each and `divider` two, making 67.
  expect(Object.keys(properties)).toHaveLength(67)
  expect(properties).toMatchObject({
    '--main-color': '#1062ED',
    '--main-back-color': '#EDF3FF',
    '--main-back-secondary-color': '#F4F4F6',
    '--mian-line-color': '#DFE0E6',
    '--workspace-divider': '#DFE0E6',
    '--workspace-chat-review-info-surface': '#ECF2FE',
  })
})
