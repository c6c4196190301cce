/*
 * Offers shows that end in a file. Those in the list hand the stage and a kind straight to
 * withFile, while the form first asks for format, contents and name. Its file is made only when
 * the reply arrives, from the answers given there.
 */
import type { Text } from '../../../src/texts.ts'
import type { NamedForm } from '../../data/agentInteractions.ts'
import type { MadeKind } from '../files/makeFile.ts'
import { withFile } from '../files/withFile.ts'
import { saying } from '../goOn.ts'
import type { Show } from './show.ts'

/**
 * The chart comes first and is therefore the example that the introduction proposes for this
 * group.
 */
const kinds: [MadeKind, Text][] = [
  ['chart', ['图表', '圖表', 'Chart', 'グラフ']],
  ['md', ['Markdown 文件', 'Markdown 檔案', 'Markdown file', 'Markdown ファイル']],
  ['html', ['网页文件', '網頁檔案', 'Web page file', 'ウェブページのファイル']],
  ['txt', ['文本文件', '文字檔案', 'Text file', 'テキストファイル']],
  ['json', ['JSON 文件', 'JSON 檔案', 'JSON file', 'JSON ファイル']],
  ['docx', ['Word 文档', 'Word 文件', 'Word document', 'Word 文書']],
  ['pdf', ['PDF 文档', 'PDF 文件', 'PDF document', 'PDF 文書']],
  ['svg', ['图片文件', '圖片檔案', 'Picture file', '画像ファイル']],
  ['srt', ['字幕文件', '字幕檔案', 'Subtitle file', '字幕ファイル']],
]

/** A file of each kind that the app shows in its own way, and one that it can't show. */
export const fileShows: Show[] = kinds.map(([kind, name]) => ({
  name,
  play: (stage) => withFile(stage, { kind }),
}))

/** A form at whose end there is a file. */
export const fileForm: Show = {
  name: ['定制文件', '自訂檔案', 'A file as you like it', '内容を選んでファイル作成'],
  play: ({ say }) => {
    // Object.entries keeps the order in which these keys are written, so the first one is
    // recommended: Word for the format, the summary for the contents. A key that looks like a
    // whole number would move to the front.
    const named = (names: Record<string, Text>) =>
      Object.entries(names).map(([id, name], index) => {
        return { id, label: say(name), isRecommended: index === 0 }
      })
    // The ids name the answers in the reply, so they must stay in step with the code that makes
    // the file from them.
    const questions: NamedForm[] = [
      {
        id: 'format',
        title: say(['要什么格式？', '要什麼格式？', 'Which format?', 'どの形式にしますか？']),
        mode: 'single',
        options: named({
          docx: ['Word', 'Word', 'Word', 'Word'],
          pdf: ['PDF', 'PDF', 'PDF', 'PDF'],
          md: ['Markdown', 'Markdown', 'Markdown', 'Markdown'],
        }),
        allowsOther: true,
      },
      {
        id: 'contents',
        title: say(['包含哪些内容？', '包含哪些內容？', 'What goes into it?', '何を入れますか？']),
        mode: 'multiple',
        options: named({
          summary: ['总结', '總結', 'Summary', '要約'],
          todo: ['待办', '待辦', 'To-dos', 'タスク'],
          chapter: ['章节', '章節', 'Chapters', 'チャプター'],
        }),
        most: 3,
      },
      {
        id: 'file_name',
        title: say(['文件名', '檔案名稱', 'File name', 'ファイル名']),
        mode: 'text',
      },
    ]
    const title = say(['制作文件', '製作檔案', 'Make a file', 'ファイルの作成'])
    // The mark “makes” leads the reply to orderedFile. Without it the form would be answered like
    // any other question.
    return { ...saying(''), asks: [{ kind: 'question', title, forms: questions, makes: 'file' }] }
  },
}
