/*
 * Works out which actions a record's menu offers, and under which labels, from where the record is
 * kept, whether it is being worked on and where the menu opens. Entries that do not apply become
 * false in their place and are dropped at the end, so the order written here is the order shown.
 */
import { translate } from '@/common/i18n'
import type { HomeListItem } from '@/common/records/homeListItem'
import { isRecordBusy } from '@/common/records/recordStatus'
import { selectTrashTexts } from '@/common/team/teamTrashTexts'
import type { MenuEntry } from '../menu-sheet/menuEntry'

/**
 * 'collect' stands for both adding and removing a favourite, so whoever handles it has to look at
 * the record; for folders the two directions have keys of their own.
 */
export type FileMenuAction =
  'export' | 'remove-folder' | 'folders' | 'collect' | 'rename' | 'delete-audio' | 'delete'

interface MenuPlace {
  isInTeam: boolean
  /** On the page of the record, which has actions of its own. */
  onDetailPage: boolean
}

/** What can be done to a record, in the order of the menu. */
export function fileMenuEntries(
  item: HomeListItem,
  { isInTeam, onDetailPage }: MenuPlace,
): MenuEntry<FileMenuAction>[] {
  // A local record has no folder or favourite entries, and it can be exported just when it has a
  // path or an address for its sound.
  const isCloud = item.kind !== 'local'
  // A busy record can be neither renamed nor stripped of its audio, but it can still be deleted.
  const isBusy = isRecordBusy(item)
  const entries: (MenuEntry<FileMenuAction> | false)[] = [
    (isCloud || Boolean(item.exportPath || item.audioUrl)) && {
      key: 'export',
      label: translate(onDetailPage ? 'menu.exportDetailContent' : 'menu.exprot'),
      icon: 'daochuwenben',
    },
    isCloud &&
      (item.folderId
        ? { key: 'remove-folder', label: translate('menu.removefolder'), icon: 'wenjianjia' }
        : { key: 'folders', label: translate('menu.addfolder'), icon: 'wenjianjia' }),
    isCloud &&
      (item.favorite
        ? { key: 'collect', label: translate('menu.cancelCollect'), icon: 'quxiaoshoucang' }
        : { key: 'collect', label: translate('menu.collect'), icon: 'shoucang' }),
    !isBusy && { key: 'rename', label: translate('menu.rename'), icon: 'zhongmingming' },
    onDetailPage &&
      item.audioUrl !== '' &&
      !isBusy && {
        key: 'delete-audio',
        label: translate('menu.deleteAudioFile'),
        icon: 'yinpinwenjian',
      },
    {
      key: 'delete',
      label: isInTeam && isCloud ? selectTrashTexts().move : translate('menu.delete'),
      icon: 'shanchu',
      isDangerous: true,
    },
  ]
  // The comparison also narrows the type, which lets the result pass as plain menu entries.
  return entries.filter((entry) => entry !== false)
}
