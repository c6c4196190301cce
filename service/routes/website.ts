import { hosts } from '../hosts.ts'

/**
 * The agreements that the app asks its user to accept. They tell the truth about this service; the
 * real one has its own. Outside of the mainland, "cn/" stands for this language.
 */
const agreements = {
  service: {
    title: '服务协议',
    paragraphs: [
      '闻笺的本地服务运行在你自己的电脑上，代替正式的后端，只供这台电脑使用。',
      '录音前，<strong>请先征得在场人员的同意</strong>，并遵守当地法律。',
      '本地服务不识别语音，<strong>请不要把它给出的文字当作真实记录</strong>。',
      '软件按现状提供。<strong>重要的录音请另外备份。</strong>',
    ],
  },
  privacy: {
    title: '隐私政策',
    paragraphs: [
      '你的录音、文字和设置保存在你使用的浏览器中。上传的内容保存在运行本地服务的电脑上。<strong>本地服务不会把它们发送给任何人。</strong>',
      '应用会记录你打开了哪些页面、点击了哪些按钮。本地服务收到这些记录后立即丢弃。',
      '麦克风、相机和通知权限只在需要时申请，你可以随时在浏览器中关闭。',
      '<strong>清除浏览器中的网站数据，会同时删除保存在那里的录音。</strong>删除项目中的 data 文件夹，会删除本地服务保存的全部内容。',
    ],
  },
}

for (const [name, { title, paragraphs }] of Object.entries(agreements)) {
  const page = `<!doctype html>
<html lang="zh-CN">
  <meta charset="utf-8" />
  <meta name="viewport" content="width=device-width, initial-scale=1" />
  <title>${title}</title>
  <style>
    body {
      max-width: 640px;
      margin: 0 auto;
      padding: 24px 20px 48px;
      color: #22282f;
      font: 16px/1.8 system-ui, 'PingFang SC', 'Noto Sans SC', 'Noto Sans CJK SC', sans-serif;
    }
    h1 {
      margin: 0;
      font-size: 24px;
    }
  </style>
  <h1>${title}</h1>
  ${paragraphs.map((text) => `<p>${text}</p>`).join('\n  ')}
</html>`
  for (const language of ['', 'cn/']) {
    hosts.website.get(`/${language}about/${name}/`, (c) => c.html(page))
  }
}
