import type { App } from 'vue'
import { takeLaunchLink } from './launchLink'
import { hidePages, showPages } from './pages/stack'

export interface LaunchOptions {
  /** The link that opened the app or brought it forward. */
  appScheme?: string
}

const handlers = {
  launch: (_options: LaunchOptions) => {},
  show: (_options: LaunchOptions) => {},
  hide: () => {},
  error: (_error: unknown) => {},
  lastPageBack: () => {},
}

/** Registered once each, by the app's own component. */
export function onAppLaunch(run: (options: LaunchOptions) => void) {
  handlers.launch = run
}

export function onAppShow(run: (options: LaunchOptions) => void) {
  handlers.show = run
}

export function onAppHide(run: () => void) {
  handlers.hide = run
}

/** Uncaught errors of any kind, those of components included. */
export function onAppError(run: (error: unknown) => void) {
  handlers.error = run
}

/** A back press that nothing used up, on the page that the app starts with. */
export function onLastPageBack(run: () => void) {
  handlers.lastPageBack = run
}

/** Catches what goes wrong anywhere, so that the app hears of it. */
export function watchForErrors(app: App) {
  app.config.errorHandler = (error) => reportError(error)
  addEventListener('error', ({ error, message }) => {
    // Says that a drawing took two rounds; nothing went wrong.
    if (!message.startsWith('ResizeObserver loop')) handlers.error(error ?? message)
  })
  addEventListener('unhandledrejection', ({ reason }) => handlers.error(reason))
}

/** Until the app shows. */
let waitingLink = ''

export function launchApp() {
  waitingLink = takeLaunchLink()
  safely(() => handlers.launch({ appScheme: waitingLink }))
  document.addEventListener('visibilitychange', () => (isInFront() ? show() : hide()))
  if (isInFront()) show()
}

/**
 * Hands the app a link that the user let through while it runs. On a phone, who follows a link comes
 * from another app, so this one hides first: it opens the same link again only after that.
 */
export function showAppWith(link: string) {
  waitingLink = link
  if (!isInFront()) return
  hide()
  show()
}

export function pressLastPageBack() {
  handlers.lastPageBack()
}

function show() {
  const options = { appScheme: waitingLink }
  waitingLink = ''
  safely(() => handlers.show(options))
  showPages()
}

function hide() {
  hidePages()
  safely(handlers.hide)
}

function isInFront() {
  return document.visibilityState === 'visible'
}

/** A failure in the app's handler keeps no page from opening. */
function safely(run: () => void) {
  try {
    run()
  } catch (error) {
    reportError(error)
  }
}
