/*
 * Supplies the choices for sorting and filtering, and the rule for switching a source on or off.
 * Labels are translated at each call, so a list has to be fetched again after a change of
 * language. Three sources are offered but four values exist, and `toggleSource` bridges the two by
 * moving both import values at once.
 */
import { translate } from '@/common/i18n'

/** What is sorted: folders, the files of a folder, or all files, which are also chosen by source. */
export type SortMode = 'folder' | 'folder_file_sort' | 'files'

interface SortOption {
  label: string
  desc?: string
  val: string
}

export function sortOptions(mode: SortMode): SortOption[] {
  // There is no default, so under strict null checks a new mode without a case does not compile.
  switch (mode) {
    case 'folder':
      return [
        {
          label: translate('components.sort.folderSortByCreateTime'),
          desc: translate('components.sort.folderCreateTimeDesc'),
          val: 'created_at_desc',
        },
        {
          label: translate('components.sort.folderSortByModifyTime'),
          desc: translate('components.sort.folderModifyTimeDesc'),
          val: 'added_at_desc',
        },
      ]
    case 'folder_file_sort':
      return [
        {
          label: translate('components.sort.folderFileAddTime'),
          desc: translate('components.sort.folderFileAddTimeDesc'),
          val: 'added_at_desc',
        },
        {
          label: translate('components.sort.folderFileCreateTime'),
          desc: translate('components.sort.folderFileCreateTimeDesc'),
          val: 'created_at_desc',
        },
      ]
    // These values name only a direction, while those of the folder modes name a field as well.
    case 'files':
      return [
        { label: translate('components.sort.fileFromNearToFar'), val: 'desc' },
        { label: translate('components.sort.fileFromFarToNear'), val: 'asc' },
      ]
  }
}

export const sourceOptions = () => [
  { label: translate('components.recordItem.source.recording'), val: 'recording' },
  { label: translate('components.recordItem.source.upload'), val: 'upload' },
  { label: translate('components.recordItem.source.network'), val: 'network' },
]

export const allSources = ['recording', 'upload', 'share_upload', 'network']

/** What came from another app was imported, too. */
export function toggleSource(sources: readonly string[], source: string): string[] {
  const same = source === 'upload' ? ['share_upload', 'upload'] : [source]
  // Both import values go out first, so a list with only one of them gets no duplicate:
  // `share_upload, recording` becomes `recording, share_upload, upload`.
  const others = sources.filter((one) => !same.includes(one))
  return sources.includes(source) ? others : [...others, ...same]
}
