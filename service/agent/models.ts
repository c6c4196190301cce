import type { Text } from '../../src/texts.ts'

/** Both look for words: only one of them also finds "stalls" when somebody asks for a "stall". */
const anyForm = 'any-form'
export const exactForm = 'exact-form'

export const models: { code: string; name: Text }[] = [
  { code: anyForm, name: ['词形相近', '詞形相近', 'Similar words', '似た語形も探す'] },
  { code: exactForm, name: ['词形相同', '詞形相同', 'Exact words', '語形が同じものだけ'] },
]
