export interface Loading {
  title?: string
  /** Blocks touches; on unless false. */
  mask?: boolean
}

/** The one loading indicator of the phone; a second call replaces its text. */
export function showLoading(_loading: Loading = {}) {}

/** Harmless when none shows. */
export function hideLoading() {}
