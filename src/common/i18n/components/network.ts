/*
 * Texts for turning a link to a video or audio into a transcript: pasting the link, resolving it,
 * downloading the media, and what can go wrong on the way. Each failure has its own text because
 * the user has to do something different: correct the link, try again, or paste it anew once it
 * has expired.
 */
import { section } from '../catalogue'

/**
 * Both supportedMainlandText and supportedText exist in all four languages, so the language does
 * not decide between them; whoever shows the sheet has to choose. The platforms are listed in the
 * text itself, so supporting another one changes nothing here until all four languages are edited.
 */
export const network = section({
  clear: ['清空', '清除', 'Clear', 'クリア'],
  title: [
    '从链接提取逐字稿',
    '從連結擷取逐字稿',
    'Extract transcript from URL',
    'リンクから文字起こし',
  ],
  supportedMainlandText: [
    '支持提取抖音、小红书等平台',
    '支援抖音、小紅書等平台',
    'Supports Douyin, Xiaohongshu and more',
    '抖音、小紅書などに対応',
  ],
  supportedText: [
    '支持提取 YouTube、TikTok、Ins、小红书等平台',
    '支援 YouTube、TikTok、Instagram、小紅書等平台',
    'Supports YouTube, TikTok, Ins, Xiaohongshu and more',
    'YouTube、TikTok、Instagram、小紅書などに対応',
  ],
  howToGetLink: ['如何获取链接？', '如何取得連結？', 'How to get link?', 'リンクの取得方法'],
  youtubeParseFailedGuide: [
    'YouTube 解析失败？',
    'YouTube 解析失敗？',
    'YouTube parsing failed?',
    'YouTube を解析できない場合',
  ],
  placeholder: [
    '请输入音视频链接',
    '請輸入影片或音訊連結',
    'Enter video/audio URL',
    '動画や音声の URL を入力',
  ],
  paste: ['粘贴链接', '貼上連結', 'Paste link', 'リンクを貼り付け'],
  submit: ['提交', '送出', 'Submit', '送信'],
  resolving: ['解析中...', '解析中...', 'Resolving...', '解析中...'],
  invalidLink: [
    '链接不符合，请输入符合标准的链接',
    '連結無效，請輸入正確的連結',
    'Invalid link. Enter valid URL',
    '正しいリンクを入力してください',
  ],
  invalidOrUnsupported: [
    '链接无效或平台不支持',
    '連結無效或不支援此平台',
    'Invalid or unsupported link',
    'リンクが無効か、対応していないサービスです',
  ],
  noMedia: [
    '没有找到可下载的音频或视频',
    '找不到可下載的音訊或影片',
    'No downloadable audio or video found',
    'ダウンロードできる音声や動画が見つかりません',
  ],
  resolveFailed: [
    '解析失败，请重试',
    '解析失敗，請重試',
    'Failed to resolve link',
    'リンクを解析できませんでした。もう一度お試しください。',
  ],
  downloadFailed: [
    '下载失败，请重试',
    '下載失敗，請重試',
    'Download failed',
    'ダウンロードできませんでした。もう一度お試しください。',
  ],
  retryResolveHint: [
    '链接已失效，请重新粘贴解析',
    '連結已失效，請重新貼上',
    'Link expired, paste again',
    'リンクの有効期限が切れました。もう一度貼り付けてください。',
  ],
  defaultTitle: ['网络音频', '網路音訊', 'Network audio', 'Web の音声'],
  keepAppOpen: [
    '处理中请勿关闭APP',
    '處理中，請勿關閉 App',
    'Please keep the app open while processing',
    '処理中はアプリを閉じないでください',
  ],
})
