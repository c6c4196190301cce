export interface ActionSheet {
  items: string[]
  cancelText?: string
}

export interface OpenActionSheet {
  /** The index of the tapped item; -1 when the sheet closed without one. */
  picked: Promise<number>
  close: () => void
}

export function showActionSheet(_sheet: ActionSheet): OpenActionSheet {
  return { picked: Promise.resolve(-1), close: () => {} }
}
