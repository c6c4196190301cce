import type { Component } from 'vue'

export type TextStyle = 'black' | 'white'
export type PageOrientation = 'none' | 'portrait' | 'landscape'

/** What the phone draws around a page, and how it may be left. */
export interface PageMeta {
  /** As in the list of open pages: without a leading "/". */
  route: string
  /** The page that opens at the start. */
  isEntry?: boolean
  /** A back press here leaves the app. */
  isQuit?: boolean
  /** The page scrolls inside its own scroll views. */
  disableScroll?: boolean
  disableSwipeBack?: boolean
  /** The page below stays in sight. */
  isSeeThrough?: boolean
  /** "custom": the page draws its own header, or none. */
  navigationStyle?: 'default' | 'custom'
  navigationBarTextStyle?: TextStyle
  navigationBarBackgroundColor?: string
  /** Shows until the page names itself. */
  navigationBarTitleText?: string
  backgroundColor?: string
  backgroundColorContent?: string
  pageOrientation?: PageOrientation
}

export interface PageRoute {
  /** As in `openPage`: with a leading "/". */
  path: string
  meta: PageMeta
  load: () => Promise<{ default: Component }>
}
