/*
 * Pairs the names of the transcript's icon buttons with their wording in four languages and offers
 * them in the current one.
 */
import { computed } from 'vue'
import { currentLocale } from '@/common/i18n'
import { inLocale, section } from '@/common/i18n/catalogue'

/** What screen readers say of buttons that show a picture only. */
const labels = section({
  copy: ['复制', '複製', 'Copy', 'コピー'],
  edit: ['编辑', '編輯', 'Edit', '編集'],
  translate: ['翻译', '翻譯', 'Translate', '翻訳'],
  search: ['搜索', '搜尋', 'Search', '検索'],
  clear: ['清除', '清除', 'Clear', 'クリア'],
  previous: ['上一个', '上一個', 'Previous', '前へ'],
  next: ['下一个', '下一個', 'Next', '次へ'],
  backToTop: ['回到顶部', '回到頂端', 'Back to top', '先頭に戻る'],
})

/**
 * Vue keeps the result until something reactive that was read in it changes.
 */
export const transcriptLabels = computed(() => inLocale(labels, currentLocale()))
