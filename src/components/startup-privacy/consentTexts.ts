/*
 * Holds the wording of the consent question and builds its body as rich text. consentNodes strings
 * the pieces of the body together, and linkTo fills the two gaps with links to the agreements. The
 * texts list simplified Chinese, traditional Chinese, English and Japanese in this order, which a
 * new text has to keep.
 */
import type { RichTextNode } from '@/platform/surfaces/richText'
import { systemText } from '@/platform/systemTexts'
import type { Text } from '@/texts'

/**
 * Who agrees must be able to read what to. The app's own language is chosen only after the consent,
 * so the phone's is spoken here.
 */
export const consentTexts = {
  title: [
    '服务协议和隐私政策',
    '服務條款與隱私權政策',
    'Terms of Service and Privacy Policy',
    '利用規約とプライバシーポリシー',
  ],
  accept: ['同意并继续', '同意並繼續', 'Agree', '同意する'],
  exit: ['退出', '退出', 'Exit', '終了'],
} satisfies Record<string, Text>

export const agreementTitles = {
  service: ['服务协议', '服務條款', 'Terms of Service', '利用規約'],
  privacy: ['隐私政策', '隱私權政策', 'Privacy Policy', 'プライバシーポリシー'],
} satisfies Record<string, Text>

/** The links stand between the first three texts. */
const body = {
  before: [
    '我们依据相关法律法规制定了',
    '我們依據相關法律法規訂定了',
    'In line with the law, our ',
    '当社は、関係法令に基づいて',
  ],
  between: ['和', '與', ' and ', 'と'],
  after: [
    '来帮助你了解：我们如何收集个人信息、如何使用及存储个人信息，以及你享有的相关权利。请你在开始使用我们的服务前，务必仔细阅读上述协议内容，尤其是加粗等标志性内容。',
    '，協助您了解：我們如何蒐集個人資料、如何使用及儲存個人資料，以及您享有的相關權利。開始使用我們的服務前，請務必仔細閱讀上述內容，尤其是以粗體等方式標示的部分。',
    ' explain how we collect, use and store personal information, and which rights you have. Please read them carefully before you use our services, especially the parts in bold.',
    'を定め、個人情報の収集・利用・保存の方法と、お客様の権利について説明しています。サービスのご利用前に、太字などで強調された部分を中心に、必ずよくお読みください。',
  ],
  promise: [
    '我们将严格按照上述协议为你提供服务，保护你的信息安全。',
    '我們將嚴格依照上述內容為您提供服務，保護您的資訊安全。',
    'We keep to them strictly and protect your information.',
    '上記の内容を厳守してサービスを提供し、お客様の情報を安全に保護します。',
  ],
} satisfies Record<string, Text>

/** What the user agrees to. */
export function consentNodes(): RichTextNode[] {
  // Nothing is put between the pieces, so the spaces belong to the texts: "our " + "Terms of
  // Service" + " and " + "Privacy Policy" + " explain how".
  return [
    { text: systemText(body.before) },
    linkTo('service'),
    { text: systemText(body.between) },
    linkTo('privacy'),
    { text: systemText(body.after) },
    { name: 'br', attrs: {}, children: [] },
    { text: systemText(body.promise) },
  ]
}

/**
 * In Chinese the links carry title marks that agreementTitles lacks. The satisfies clause demands
 * a name here for each agreement there.
 */
const linkNames = {
  service: ['《服务协议》', '《服務條款》', 'Terms of Service', '利用規約'],
  privacy: ['《隐私政策》', '《隱私權政策》', 'Privacy Policy', 'プライバシーポリシー'],
} satisfies Record<keyof typeof agreementTitles, Text>

/**
 * The href is the bare key, 'service' or 'privacy', and no web address.
 */
function linkTo(target: keyof typeof linkNames): RichTextNode {
  return {
    name: 'a',
    attrs: { href: target, style: 'color: #45413f; text-decoration: underline' },
    children: [{ text: systemText(linkNames[target]) }],
  }
}
