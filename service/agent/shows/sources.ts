/*
 * Builds a demonstration answer with one mark for each source picked from the passages at hand.
 * Sources of recordings come first and those of web pages after them. This one list gives both the
 * numbers of the marks and the returned `sources`, so a mark such as `[c2]` belongs to the second
 * entry.
 */
import type { Source } from '../../data/agentTasks.ts'
import { websitePassages } from '../passages.ts'
import { passagesAt } from '../place.ts'
import type { Show, Stage } from './show.ts'

/** One source of each kind that there is. */
export const sources: Show = {
  name: ['来源', '來源', 'Sources', '出典'],
  tells: [
    '引用的录音内容和网页',
    '引用的錄音內容和網頁',
    'passages of recordings and web pages',
    '録音の内容とウェブページの引用',
  ],
  play: async (stage) => {
    const { say, world, locale } = stage
    // Takes every fifth passage and at most two of them: of twelve, those at 0 and 5; of five or
    // fewer, just the first.
    const pages = [...websitePassages(world, locale)]
      .filter((_, index) => index % 5 === 0)
      .slice(0, 2)
    const all = [...(await ofRecordings(stage)), ...pages.map(({ source }) => source)]
    const names = {
      sentence: say(['一句话', '一句話', 'A sentence', '発言']),
      todo: say(['一个待办', '一個待辦', 'A to-do', 'タスク']),
      mindmap: say([
        '思维导图中的一点',
        '心智圖中的一點',
        'A point of a mind map',
        'マインドマップの項目',
      ]),
      web: say(['一个网页', '一個網頁', 'A web page', 'ウェブページ']),
    }
    return {
      steps: [],
      answer: [
        say([
          '点按标记可以查看来源：',
          '點按標記可以查看來源：',
          'Tap a mark to see where it comes from:',
          '印をタップすると、出典を確認できます。',
        ]),
        all.map(({ kind }, index) => `- ${names[kind]} [c${index + 1}]`).join('\n'),
      ].join('\n\n'),
      sources: all,
      questions: [],
    }
  },
}

async function ofRecordings({ world, place, locale }: Stage) {
  const found = new Map<Source['kind'], Source>()
  for await (const { source } of passagesAt(world, place, locale)) {
    if (!found.has(source.kind)) found.set(source.kind, source)
    // Three kinds end the search early; with fewer, the passages are read to their end.
    if (found.size === 3) break
  }
  return [...found.values()]
}
