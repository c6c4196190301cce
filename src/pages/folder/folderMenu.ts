/*
 * Builds the entries of a folder's menu afresh at each call: batch work, sorting, renaming and
 * deleting, in that order.
 */
import { translate } from '@/common/i18n'
import type { HomeTexts } from '@/common/i18n/homeTexts'
import type { MenuListEntry } from '@/components/uni-menu-list/uni-menu-list.vue'

/**
 * The names are plain strings fixed at the time of the call, so a menu in another language needs a
 * new call.
 */
export const folderMenu = (copy: HomeTexts): MenuListEntry[] => [
  {
    type: 'batch',
    name: copy.batchOperation,
    icon: 'piliang',
    page_model: 651,
    page_desc: '文件夹详情-批量操作',
  },
  {
    type: 'sort',
    name: translate('pages.folderDetail.fileSort'),
    icon: 'paixu',
    page_model: 652,
    page_desc: '文件夹详情-文件排序',
  },
  {
    type: 'rename',
    name: translate('menu.rename'),
    icon: 'zhongmingming',
    page_model: 653,
    page_desc: '文件夹详情-重命名',
  },
  {
    type: 'delete',
    name: translate('pages.folderDetail.deleteFolder'),
    icon: 'shanchu',
    page_model: 654,
    page_desc: '文件夹详情-删除文件夹',
  },
]
