/*
 * Words the import of audio and video files, including the sources to pick from, the notes on
 * limits and formats and the messages about files left out, and also a few errors of mind map
 * export. Texts are looked up by key, and those that name files or a count have placeholders the
 * caller must fill. The notes on duration and size are instead cut into pieces that the screen
 * joins around a number.
 */
import { section } from './catalogue'

/**
 * messages.ts enters this under `export`, so a key reads `export.local`, not `exportTexts.local`.
 * The pieces of the tips carry their own spaces, which must stay: in English, "1. Supports
 * audio/video up to ", 3, " hours " and "in duration" join to "1. Supports audio/video up to 3
 * hours in duration". The limit of 5 GB is written out in `maxSizeSingleAlert` and
 * `maxSizeBatchFiltered`, so a new limit means changing both in each language, while the size tip
 * leaves the number to its caller.
 */
export const exportTexts = section({
  title: ['导入文件', '匯入檔案', 'Import Files', 'ファイルをインポート'],
  local: ['本机文件', '本機檔案', 'From device', '端末内のファイル'],
  album: ['相册视频', '相簿影片', 'From photos', 'アルバムの動画'],
  recording: ['通话录音/录音机', '通話錄音/錄音機', 'From calls/recorder', '通話録音・レコーダー'],
  other: [
    '微信、QQ 等应用',
    'WhatsApp、LINE、Messenger 等 App',
    'From WhatsApp, LINE, Messenger, etc.',
    'WhatsApp、LINE、Messenger など',
  ],
  notSupport: [
    '不支持文件格式已过滤',
    '已略過不支援的檔案格式',
    'Unsupported format',
    '対応していない形式のファイルは除外しました',
  ],
  importSuccess: ['导入完成', '匯入完成', 'Imported', 'インポートしました'],
  duplicateShareFile: [
    '重复导入分享文件',
    '分享的檔案已匯入過',
    'Duplicate shared file import',
    'すでにインポートしたファイルです',
  ],
  unreadable: [
    '无法读取：{names}',
    '無法讀取：{names}',
    'Couldn’t read {names}',
    '読み込めませんでした：{names}',
  ],
  unexpected: {
    title: [
      '导入这些文件？',
      '要匯入這些檔案嗎？',
      'Import these files?',
      'ファイルをインポートしますか？',
    ],
    content: [
      '有网站或其他应用向闻笺发送了文件。如果不是你分享的，请勿导入。',
      '有網站或其他 App 傳送了檔案給 Voxiny。如果不是你分享的，請勿匯入。',
      'A website or another app sent files to Voxiny. Import them only if you shared them yourself.',
      'Webサイトまたは別のアプリから Voxiny にファイルが送られました。自分で共有した場合のみ、インポートしてください。',
    ],
    import: ['导入', '匯入', 'Import', 'インポート'],
  },
  maxCountAlert: [
    '超出单次导入上限，仅导入前{count}个文件',
    '超過單次匯入上限，僅匯入前{count}個檔案',
    'Import limit reached. First {count} imported',
    '一度にインポートできる件数を超えたため、最初の{count}件のみインポートします',
  ],
  maxSizeSingleAlert: [
    '单个文件最大支持 5 GB',
    '單一檔案上限為 5 GB',
    'Maximum supported file size is 5 GB',
    'インポートできるファイルは 5 GB までです',
  ],
  maxSizeBatchFiltered: [
    '已过滤掉大于 5 GB 的文件（{count}个）',
    '已略過大於 5 GB 的檔案（{count}個）',
    'Files larger than 5 GB were filtered out ({count})',
    '5 GB を超えるファイルは除外しました（{count}件）',
  ],
  // The number of hours stands before tipHourUnit, the largest size before tipSizeLimitSuffix.
  tipDurationLimitPrefix: [
    '1. 最长支持',
    '1. 最長支援',
    '1. Supports audio/video up to ',
    '1. 最長',
  ],
  tipHourUnit: ['小时', '小時', ' hours ', '時間'],
  tipDurationLimitSuffix: [
    '音视频时长',
    '的影片或音訊',
    'in duration',
    'の音声・動画をインポートできます',
  ],
  tipSizeLimitPrefix: [
    '2. 最大支持文件大小',
    '2. 檔案大小上限為 ',
    '2. Maximum supported file size is ',
    '2. ファイルサイズの上限は ',
  ],
  tipSizeLimitSuffix: [
    '，文件过大可自行压缩后再导入',
    '，檔案過大時請先壓縮再匯入',
    '; if the file is too large, you can compress it before importing',
    ' です。超える場合は、圧縮してからインポートしてください。',
  ],
  tipFormatsPrefix: ['3. 支持格式：', '3. 支援格式：', '3. Supported formats: ', '3. 対応形式：'],
  tipVideoConvert: [
    '4. 视频格式文件会自动转换成音频格式导入',
    '4. 影片會自動轉換成音訊再匯入',
    '4. Video files are automatically converted to audio during import',
    '4. 動画は自動で音声に変換してインポートします',
  ],
  mindmapImageDataInvalid: [
    '图片生成失败',
    '圖片產生失敗',
    'Invalid image data',
    '画像を作成できませんでした',
  ],
  writeTempFileFailed: [
    '写入临时文件失败',
    '暫存檔寫入失敗',
    'Failed to write temp file',
    '一時ファイルを保存できませんでした',
  ],
  mindmapXmindDataInvalid: [
    'XMind 文件生成失败',
    'XMind 檔案產生失敗',
    'Invalid XMind data',
    'XMind ファイルを作成できませんでした',
  ],
  mindmapWebviewNotReady: [
    '思维导图未就绪，请稍后再试',
    '心智圖尚未準備好，請稍後再試',
    'Mind map is not ready. Please try again.',
    'マインドマップの準備ができていません。しばらくしてからもう一度お試しください。',
  ],
  processingVideo: ['正在处理视频…', '正在處理影片…', 'Processing video…', '動画を処理中…'],
})
