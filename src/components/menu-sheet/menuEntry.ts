export interface MenuEntry<Key extends string = string> {
  key: Key
  label: string
  icon: string
  /** What it does can't be undone. */
  isDangerous?: boolean
}
