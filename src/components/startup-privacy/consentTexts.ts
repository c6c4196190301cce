import type { RichTextNode } from '@/platform/surfaces/richText'
import type { Text } from '@/texts'

/** The app's own language is chosen only after the consent, so the phone's is spoken here. */
export const consentTexts = {
  title: [
    '服务协议和隐私政策',
    '服務協議與隱私權政策',
    'Terms of service and privacy policy',
    '利用規約とプライバシーポリシー',
  ],
  accept: ['同意并继续', '同意並繼續', 'Agree', '同意する'],
  exit: ['退出', '退出', 'Exit', '終了'],
} satisfies Record<string, Text>

export const agreementTitles = { service: '服务协议', privacy: '隐私政策' }

/** What the user agrees to. It binds in this language only. */
export const consentNodes: readonly RichTextNode[] = [
  { text: '我们依据相关法律法规制定了' },
  linkTo('service'),
  { text: '和' },
  linkTo('privacy'),
  {
    text: '来帮助你了解：我们如何收集个人信息、如何使用及存储个人信息，以及你享有的相关权利。请你在开始使用我们的服务前，务必仔细阅读上述协议内容，尤其是加粗等标志性内容。',
  },
  { name: 'br', attrs: {}, children: [] },
  { text: '我们将严格按照上述协议为你提供服务，保护你的信息安全。' },
]

function linkTo(target: keyof typeof agreementTitles): RichTextNode {
  return {
    name: 'a',
    attrs: { href: target, style: 'color: #45413f; text-decoration: underline' },
    children: [{ text: `《${agreementTitles[target]}》` }],
  }
}
