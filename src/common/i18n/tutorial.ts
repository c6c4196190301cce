/*
 * Explains how to bring audio in from a voice recorder or from another app, by sharing or opening
 * it with Voxiny.
 */
import { section } from './catalogue'

/**
 * The languages are not translations of one another in the otherStep texts. In Simplified Chinese
 * the two lines cover two different apps, while in Traditional Chinese they are successive steps
 * of one way, so reword each language by itself.
 */
export const tutorial = section({
  recording: [
    '从录音机导入',
    '從錄音機匯入',
    'Import from Voice Recorder',
    'レコーダーからインポート',
  ],
  other: [
    '从微信、QQ、钉钉、飞书等应用导入',
    '從 WhatsApp、LINE、Messenger 等 App 匯入',
    'Import from WhatsApp, LINE, Messenger, etc.',
    'WhatsApp、LINE、Messenger などからインポート',
  ],
  step1: [
    '1. 在手机录音机中打开录音，点击“更多”',
    '1. 在手機的錄音機中開啟錄音，點選「更多」',
    '1. Open the recording in your voice recorder app and tap “More”',
    '1. レコーダーアプリで録音を開き、「その他」をタップします',
  ],
  step2: [
    '2. 点击“分享”，再选择闻笺',
    '2. 點選「分享」，再選擇聞箋（Voxiny）',
    '2. Tap “Share”, then choose Voxiny',
    '2. 「共有」をタップし、Voxiny を選択します',
  ],
  // English and Japanese show the first step alone, so there it tells the whole way.
  otherStep1Android: [
    '1. 微信：打开聊天中的音频文件，点击“更多”，选择“用其他应用打开”，再选择闻笺',
    '1. 在其他 App 中開啟音訊，選擇「以其他應用程式開啟」',
    '1. Open the audio in the other app, tap “Open with another app”, then choose Voxiny',
    '1. LINE のトークで音声ファイルを開き、「他のアプリで開く」から Voxiny を選択します',
  ],
  otherStep2Android: [
    '2. QQ：打开聊天中的音频文件，选择“用其他应用打开”，再选择闻笺',
    '2. 在應用程式清單中選擇聞箋（Voxiny）',
    '2. Choose Voxiny in the list of apps',
    '',
  ],
})
