import { translate } from '@/common/i18n'
import type { HomeListItem } from '@/common/records/homeListItem'
import { isRecordBusy } from '@/common/records/recordStatus'
import { selectTrashTexts } from '@/common/team/teamTrashTexts'

export type FileMenuAction =
  'export' | 'remove-folder' | 'folders' | 'collect' | 'rename' | 'delete-audio' | 'delete'

export interface FileMenuEntry {
  action: FileMenuAction
  label: string
  icon: string
}

interface MenuPlace {
  isInTeam: boolean
  /** On the page of the record, which has actions of its own. */
  onDetailPage: boolean
}

/** What can be done to a record, in the order of the menu. */
export function fileMenuEntries(
  item: HomeListItem,
  { isInTeam, onDetailPage }: MenuPlace,
): FileMenuEntry[] {
  const isCloud = item.kind !== 'local'
  const isBusy = isRecordBusy(item)
  const entries: (FileMenuEntry | false)[] = [
    (isCloud || Boolean(item.exportPath || item.audioUrl)) && {
      action: 'export',
      label: translate(onDetailPage ? 'menu.exportDetailContent' : 'menu.exprot'),
      icon: 'daochuwenben',
    },
    isCloud &&
      (item.folderId
        ? { action: 'remove-folder', label: translate('menu.removefolder'), icon: 'wenjianjia' }
        : { action: 'folders', label: translate('menu.addfolder'), icon: 'wenjianjia' }),
    isCloud &&
      (item.favorite
        ? { action: 'collect', label: translate('menu.cancelCollect'), icon: 'quxiaoshoucang' }
        : { action: 'collect', label: translate('menu.collect'), icon: 'shoucang' }),
    !isBusy && { action: 'rename', label: translate('menu.rename'), icon: 'zhongmingming' },
    onDetailPage &&
      item.audioUrl !== '' &&
      !isBusy && {
        action: 'delete-audio',
        label: translate('menu.deleteAudioFile'),
        icon: 'yinpinwenjian',
      },
    {
      action: 'delete',
      label: isInTeam && isCloud ? selectTrashTexts().move : translate('menu.delete'),
      icon: 'shanchu',
    },
  ]
  return entries.filter((entry) => entry !== false)
}
