export interface MenuEntry<Key extends string = string> {
  key: Key
  label: string
  icon: string
  /** It stands out in red. */
  isDangerous?: boolean
}
