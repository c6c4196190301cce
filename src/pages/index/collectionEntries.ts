import type { HomeTexts } from '@/common/i18n/homeTexts'
import { countOrNull, isJsonObject, trimmedString, type JsonObject } from '@/common/json'
import { recordToHomeListItem, type HomeListItem } from '@/common/records/homeListItem'
import { fillIn } from '@/texts'
import type { FolderItem } from './homeState'

// What the service's pages hold, as the home page shows it. Null for what can't be opened.

export function readFolderItem(entry: JsonObject, copy: HomeTexts): FolderItem | null {
  const { public_id, name, file_count, created_at } = entry
  const id = trimmedString(public_id)
  if (!id) return null
  const count = countOrNull(file_count)
  const isWhole = count !== null && Number.isInteger(count)
  return {
    id,
    title: trimmedString(name),
    metadata: isWhole ? fileCountText(count, copy) : '',
    ...(isWhole && { fileCount: count }),
    createdAt: trimmedString(created_at),
    canManage: true,
  }
}

export function fileCountText(count: number, copy: HomeTexts): string {
  return fillIn(copy.fileCount, { count })
}

/** The list knows it by the share, which can be removed; its page by the id of the share's link. */
export function readSharedFile(
  entry: JsonObject,
  copy: HomeTexts,
  locale: string,
): HomeListItem | null {
  const { audio_info, is_view } = entry
  const id = trimmedString(entry.public_id)
  const detailId = trimmedString(entry.share_id)
  if (!isJsonObject(audio_info) || !detailId || !id.startsWith('shr_')) return null
  const public_id = trimmedString(audio_info.public_id) || entry.audio_public_id
  const file = recordToHomeListItem({ ...audio_info, public_id }, copy, locale)
  if (!file) return null
  return {
    ...file,
    id,
    detailId,
    detailType: 'share',
    kind: 'shared',
    canManage: true,
    unread: Number(is_view ?? 0) === 0,
    canPlay: file.audioUrl !== '',
    sharedBy: {
      name: trimmedString(entry.from_user_name),
      avatar: trimmedString(entry.from_user_avatar),
      account: trimmedString(entry.from_user_id),
    },
  }
}
