/*
 * Puts the real chat component on a page for tests, fed by a scripted assistant. startChatPage
 * sets up that page once, and openChat then fills the props which the page draws from. Both share
 * one reactive holder, so one chat is shown at a time.
 */
import { beforeAll, onTestFinished, vi } from 'vitest'
import { h, shallowReactive, type Component } from 'vue'
import { setAppLocale } from '@/common/i18n'
import { personalWorkspaceTheme } from '@/common/workspaceTheme'
import { buildAgentSession } from '@/store/agent/buildAgentSession'
import { readDeviceFacts } from '@/store/appStore'
import { scriptedAssistant } from '@/testing/assistant'
import { pageOf, startPages } from '@/testing/pages'
import AiChatHost from '../ai-chat-host/ai-chat-host.vue'

/**
 * Shallow, so that replacing props redraws the page while the session inside them is not turned
 * into a reactive proxy.
 */
const chat = shallowReactive<{ props?: object }>({})

/** To be called once in a test file that opens chats. */
export function startChatPage() {
  beforeAll(async () => {
    setAppLocale('en-US')
    readDeviceFacts()
    const ChatPage = () => chat.props && h(AiChatHost as Component, chat.props)
    await startPages([pageOf('/chat', ChatPage, { isEntry: true })])
  })
}

/** A chat with an assistant that says and asks what the test decides. */
export async function openChat(props: object = {}) {
  const assistant = scriptedAssistant()
  const session = buildAgentSession({ kind: 'global' }, assistant.hooks)
  await session.resume()
  onTestFinished(session.pause)
  const events = { onLogin: vi.fn<() => void>(), onPromptConsumed: vi.fn<(text: string) => void>() }
  // Merges into the props already there, so a test names just what changes.
  const redraw = (changed: object) => void (chat.props = { ...chat.props, ...changed })
  onTestFinished(() => void (chat.props = undefined))
  redraw({
    session,
    active: true,
    loggedIn: true,
    isMainlandRegion: false,
    theme: personalWorkspaceTheme,
    questions: [{ label: 'To-dos?', prompt: 'What are the to-dos?' }],
    ...events,
    ...props,
  })
  return { assistant, session, redraw, ...events }
}
