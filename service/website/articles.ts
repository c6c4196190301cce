/*
 * Holds the wording of the website's pages as plain data, one entry for each path, with nothing
 * computed here. A lookup needs the exact key: `about/service/` ends in a slash and `pricing` does
 * not, so the other spelling finds undefined. Each text gives the same sentence in Simplified
 * Chinese, Traditional Chinese, English and Japanese, in that order, and a language is picked by
 * position. A change of meaning therefore has to be made in all four strings. Several sentences
 * describe how the local service behaves, such as dropping usage notes on arrival, so they have to
 * change together with that behaviour.
 */
import type { Text } from '../../src/texts.ts'

/**
 * The title is plain words, at most with `{app}` in them, so it also fits where markup can't
 * stand. The paragraphs carry their markup inside the strings: a page that escaped them would show
 * the tags as text, and a literal `<` in the wording has to be written as an entity. Their order
 * is the reading order. In `network-link-guide` the step numbers are part of the strings, so a new
 * step means renumbering the later ones in each language. An id, such as `fair-use`, stands in all
 * four translations, so a link to that spot works whichever one is shown.
 */
export interface Article {
  title: Text
  /** Each may hold `<strong>`, also with an id, and `{app}` for the app's name. */
  paragraphs: Text[]
}

/** The pages that the app opens, by their path. They tell the truth about this service. */
export const articles: Record<string, Article> = {
  'about/service/': {
    title: ['服务协议', '服務條款', 'Terms of Service', '利用規約'],
    paragraphs: [
      [
        '{app}的本地服务运行在你自己的电脑上，代替正式的后端，只供这台电脑使用。',
        '{app} 的本機服務在您自己的電腦上執行，代替正式的後端，只供這台電腦使用。',
        'The local service of {app} runs on your own computer in place of the real backend, for this computer only.',
        '{app} のローカルサービスは、正式なバックエンドの代わりにお使いのコンピューターで動作し、このコンピューターからのみ利用できます。',
      ],
      [
        '录音前，<strong>请先征得在场人员的同意</strong>，并遵守当地法律。',
        '錄音前，<strong>請先徵得在場人員的同意</strong>，並遵守當地法律。',
        'Before you record, <strong>ask everybody present for their consent</strong> and follow the law where you are.',
        '録音する前に<strong>その場にいる全員の同意を得て</strong>、現地の法律に従ってください。',
      ],
      [
        '本地服务不识别语音，<strong>请不要把它给出的文字当作真实记录</strong>。',
        '本機服務不會辨識語音，<strong>請不要把它提供的文字當作真實紀錄</strong>。',
        'The local service does not recognise speech. <strong>Do not take its transcripts for a real record.</strong>',
        'ローカルサービスは音声を認識しません。<strong>表示される文字起こしを実際の記録として扱わないでください。</strong>',
      ],
      [
        '软件按现状提供。<strong>重要的录音请另外备份。</strong>',
        '軟體按現狀提供。<strong>重要的錄音請另外備份。</strong>',
        'The software comes as it is. <strong>Keep another copy of recordings that matter.</strong>',
        'ソフトウェアは現状のまま提供されます。<strong>大切な録音は別にバックアップしてください。</strong>',
      ],
    ],
  },

  'about/privacy/': {
    title: ['隐私政策', '隱私權政策', 'Privacy Policy', 'プライバシーポリシー'],
    paragraphs: [
      [
        '你的录音、文字和设置保存在你使用的浏览器中。上传的内容保存在运行本地服务的电脑上。<strong>本地服务不会把它们发送给任何人。</strong>',
        '您的錄音、文字和設定保存在您使用的瀏覽器中。上傳的內容保存在執行本機服務的電腦上。<strong>本機服務不會把它們傳送給任何人。</strong>',
        'Your recordings, texts and settings are kept in your browser. What you upload is kept on the computer that runs the local service. <strong>The local service sends none of it to anybody.</strong>',
        '録音、テキスト、設定はお使いのブラウザーに保存されます。アップロードした内容は、ローカルサービスが動作しているコンピューターに保存されます。<strong>ローカルサービスがそれらを誰かに送信することはありません。</strong>',
      ],
      [
        '应用会记录你打开了哪些页面、点击了哪些按钮。本地服务收到这些记录后立即丢弃。',
        '應用程式會記錄您開啟了哪些頁面、點選了哪些按鈕。本機服務收到這些紀錄後會立即捨棄。',
        'The app notes which pages you open and which buttons you tap. The local service drops these notes as soon as they arrive.',
        'アプリは、開いたページやタップしたボタンを記録します。ローカルサービスは、その記録を受け取るとすぐに破棄します。',
      ],
      [
        '麦克风、相机和通知权限只在需要时申请，你可以随时在浏览器中关闭。',
        '麥克風、相機和通知權限只在需要時要求，您可以隨時在瀏覽器中關閉。',
        'The app asks for the microphone, the camera and notifications only when it needs them. You can turn them off in your browser at any time.',
        'マイク、カメラ、通知の許可は必要なときにだけ求められ、ブラウザーでいつでも無効にできます。',
      ],
      [
        '<strong>清除浏览器中的网站数据，会同时删除保存在那里的录音。</strong>删除项目中的 data 文件夹，会删除本地服务保存的全部内容。',
        '<strong>清除瀏覽器中的網站資料，會同時刪除保存在那裡的錄音。</strong>刪除專案中的 data 資料夾，會刪除本機服務保存的全部內容。',
        '<strong>Clearing the site data of your browser also deletes the recordings kept there.</strong> Deleting the project’s data folder deletes everything that the local service keeps.',
        '<strong>ブラウザーのサイトデータを消去すると、そこに保存された録音も削除されます。</strong>プロジェクトの data フォルダーを削除すると、ローカルサービスに保存されたすべての内容が削除されます。',
      ],
    ],
  },

  '': {
    title: ['{app}', '{app}', '{app}', '{app}'],
    paragraphs: [
      [
        '录下会议、讲座和通话，边录边看文字，结束后整理要点和待办。',
        '錄下會議、講座和通話，邊錄邊看文字，結束後整理重點和待辦。',
        'Record meetings, lectures and calls, read along while they run, and keep the key points and to-dos.',
        '会議、講義、通話を録音しながら文字で確認し、終わったら要点とタスクをまとめられます。',
      ],
      [
        '这里是本地服务的页面，代替正式的网站。',
        '這裡是本機服務的頁面，代替正式的網站。',
        'This page of the local service stands in for the real website.',
        'これは正式なウェブサイトの代わりとなる、ローカルサービスのページです。',
      ],
    ],
  },

  'download-app': {
    title: ['下载 {app}', '下載 {app}', 'Get {app}', '{app} をダウンロード'],
    paragraphs: [
      [
        '本地服务没有可以下载的安装包。在这台电脑上，用浏览器就能打开{app}，地址显示在本地服务的终端里。',
        '本機服務沒有可以下載的安裝檔。在這台電腦上，用瀏覽器就能開啟 {app}，網址顯示在本機服務的終端機裡。',
        'The local service has nothing to download. On this computer, {app} runs in the browser: the terminal of the local service shows its address.',
        'ローカルサービスにはダウンロードできるファイルがありません。このコンピューターではブラウザーで {app} を使えます。アドレスはローカルサービスのターミナルに表示されます。',
      ],
    ],
  },

  pricing: {
    title: ['价格', '價格', 'Pricing', '料金'],
    paragraphs: [
      [
        '<strong>本地服务免费。</strong>录音、转写、AI 助手和团队空间都不收费，也没有可以购买的套餐。',
        '<strong>本機服務免費。</strong>錄音、轉寫、AI 助理和團隊空間都不收費，也沒有可以購買的方案。',
        '<strong>The local service is free.</strong> Recordings, transcripts, the AI assistant and team spaces cost nothing, and there are no plans to buy.',
        '<strong>ローカルサービスは無料です。</strong>録音、文字起こし、AI アシスタント、チームスペースに料金はかからず、購入するプランもありません。',
      ],
      [
        '<strong id="fair-use">公平使用。</strong>正式的服务发现异常的录音活动时，例如许多人共用一个账号，会让团队暂时不能开始新的实时录制。已有的录音不受影响。',
        '<strong id="fair-use">公平使用。</strong>正式的服務發現異常的錄音活動時，例如許多人共用一個帳號，會讓團隊暫時無法開始新的即時錄製。已有的錄音不受影響。',
        '<strong id="fair-use">Fair use.</strong> When the real service finds unusual activity, such as many people sharing one account, it lets the team start no new live recordings for a while. What is recorded already stays as it is.',
        '<strong id="fair-use">適正利用。</strong>一つのアカウントを大勢で共有するなど、通常と異なる録音が検出されると、正式なサービスではチームの新しいリアルタイム録音が一定期間停止されます。すでにある録音には影響しません。',
      ],
    ],
  },

  'tutorial/': {
    title: ['认识{app}', '認識 {app}', 'Getting to know {app}', '{app} の使い方'],
    paragraphs: [
      [
        '<strong>录音。</strong>在首页点按录音按钮。说话时文字会同步出现，你可以随时写评论、添加照片。',
        '<strong>錄音。</strong>在首頁點選錄音按鈕。說話時文字會同步出現，您可以隨時寫評論、加入照片。',
        '<strong>Record.</strong> Tap the record button on the home page. The words appear while people speak; write comments and add photos as you go.',
        '<strong>録音する。</strong>ホーム画面の録音ボタンをタップします。話した言葉がその場で文字になり、コメントや写真も追加できます。',
      ],
      [
        '<strong>导入。</strong>手机里的音频和视频，也可以导入后转成文字。',
        '<strong>匯入。</strong>手機裡的音訊和影片，也可以匯入後轉成文字。',
        '<strong>Import.</strong> Audio and video files on your phone can be turned into text, too.',
        '<strong>取り込む。</strong>スマートフォンにある音声や動画も、取り込んで文字にできます。',
      ],
      [
        '<strong>整理。</strong>打开一条录音，查看发言人、章节、总结、思维导图和待办。',
        '<strong>整理。</strong>開啟一筆錄音，查看發言人、章節、總結、心智圖和待辦。',
        '<strong>Review.</strong> Open a recording to see its speakers, chapters, summary, mind map and to-dos.',
        '<strong>振り返る。</strong>録音を開くと、話者、チャプター、要約、マインドマップ、タスクを確認できます。',
      ],
      [
        '<strong>提问。</strong>向 AI 助手询问录音里的内容，回答会注明出处。',
        '<strong>提問。</strong>向 AI 助理詢問錄音裡的內容，回答會註明出處。',
        '<strong>Ask.</strong> The AI assistant answers questions about your recordings and shows where each answer comes from.',
        '<strong>質問する。</strong>録音の内容を AI アシスタントに尋ねると、根拠となる箇所とともに答えます。',
      ],
      [
        '<strong>协作。</strong>创建团队空间，邀请同事一起查看和整理录音。',
        '<strong>協作。</strong>建立團隊空間，邀請同事一起檢視和整理錄音。',
        '<strong>Work together.</strong> Create a team space and invite your colleagues to its recordings.',
        '<strong>共有する。</strong>チームスペースを作成して同僚を招待すると、録音を一緒に確認、整理できます。',
      ],
    ],
  },

  'network-link-guide': {
    title: ['如何导入网络链接', '如何匯入網路連結', 'How to import a link', 'リンクを取り込む方法'],
    paragraphs: [
      [
        '<strong>1.</strong> 在视频应用中打开视频，点按“分享”，再点按“复制链接”。',
        '<strong>1.</strong> 在影片應用程式中開啟影片，點選「分享」，再點選「複製連結」。',
        '<strong>1.</strong> Open the video in its own app, tap Share, then Copy link.',
        '<strong>1.</strong> 動画アプリで動画を開き、「共有」から「リンクをコピー」をタップします。',
      ],
      [
        '<strong>2.</strong> 回到{app}，点按首页右上角的加号，选择“网络总结”，粘贴链接。',
        '<strong>2.</strong> 回到 {app}，點選首頁右上角的加號，選擇「網路總結」，貼上連結。',
        '<strong>2.</strong> Come back to {app}, tap the plus sign at the top of the home page, choose Summarize a link, and paste it.',
        '<strong>2.</strong> {app} に戻り、ホーム画面右上の「+」から「リンクを要約」を選んで、リンクを貼り付けます。',
      ],
      [
        '<strong>3.</strong> 点按“提交”。下载完成后，应用会自动转写。',
        '<strong>3.</strong> 點選「送出」。下載完成後，應用程式會自動轉寫。',
        '<strong>3.</strong> Tap Submit. Once the download is complete, the transcript is made by itself.',
        '<strong>3.</strong> 「送信」をタップします。ダウンロードが終わると、自動で文字起こしが始まります。',
      ],
      [
        '只支持公开的视频。请只导入你有权使用的内容。',
        '只支援公開的影片。請只匯入您有權使用的內容。',
        'Only public videos can be imported. Import only what you have the right to use.',
        '取り込めるのは公開されている動画だけです。利用する権利のある内容だけを取り込んでください。',
      ],
    ],
  },

  'youtube-parse-failed': {
    title: [
      'YouTube 链接无法导入',
      'YouTube 連結無法匯入',
      'This YouTube link can’t be imported',
      'YouTube のリンクを取り込めない場合',
    ],
    paragraphs: [
      [
        '<strong>先检查视频。</strong>私享、仅限会员、有年龄限制的视频和正在进行的直播无法导入。',
        '<strong>先檢查影片。</strong>私人、僅限會員、有年齡限制的影片和正在進行的直播無法匯入。',
        '<strong>Check the video first.</strong> Private, members-only and age-restricted videos can’t be imported, nor can live streams that are still running.',
        '<strong>まず動画を確認してください。</strong>非公開、メンバー限定、年齢制限のある動画と、配信中のライブは取り込めません。',
      ],
      [
        '<strong>稍后再试。</strong>YouTube 有时会暂时限制访问。',
        '<strong>稍後再試。</strong>YouTube 有時會暫時限制存取。',
        '<strong>Try again later.</strong> YouTube sometimes limits access for a while.',
        '<strong>しばらくしてからもう一度お試しください。</strong>YouTube が一時的にアクセスを制限することがあります。',
      ],
      [
        '<strong>改为导入文件。</strong>如果你有这个视频的文件，可以从手机中导入。',
        '<strong>改為匯入檔案。</strong>如果您有這部影片的檔案，可以從手機匯入。',
        '<strong>Import the file instead.</strong> If you have the video as a file, import it from your phone.',
        '<strong>ファイルを取り込む。</strong>動画のファイルをお持ちの場合は、スマートフォンから取り込めます。',
      ],
    ],
  },

  'contact/': {
    title: ['联系客服', '聯絡客服', 'Contact support', 'サポートへのお問い合わせ'],
    paragraphs: [
      [
        '本地服务没有在线客服。正式的服务会在这里打开客服聊天。',
        '本機服務沒有線上客服。正式的服務會在這裡開啟客服聊天。',
        'The local service has nobody to chat with. The real one opens its support chat here.',
        'ローカルサービスにはチャットの担当者がいません。正式なサービスでは、ここでサポートとのチャットが開きます。',
      ],
      [
        '你可以在应用的“建议与反馈”中留言，内容会保存在运行本地服务的电脑上。',
        '您可以在應用程式的「建議與回饋」中留言，內容會保存在執行本機服務的電腦上。',
        'What you write under Feedback in the app is kept on the computer that runs the local service.',
        'アプリの「ご意見・ご要望」に書いた内容は、ローカルサービスが動作しているコンピューターに保存されます。',
      ],
    ],
  },
}
