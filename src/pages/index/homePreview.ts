/*
 * Rebuilds a first picture of the home page from storage, for the time before the workspace is
 * usable. `loadCachedHomePreview` takes the snapshot, `isPreviewBetter` weighs it against the live
 * session and lists, and `previewCollections` gives it the same shape as the live collections. The
 * token, account and team id kept in the snapshot are what ties it to one login and one space.
 */
import { resolveAvatarUrl } from '@/common/account/avatarUrl'
import { hostFor } from '@/common/hosts'
import type { HomeTexts } from '@/common/i18n/homeTexts'
import { coerceObject, parseJson, trimmedString, type JsonObject } from '@/common/json'
import {
  toCachedListRecord,
  toHomeListItems,
  type HomeListItem,
} from '@/common/records/homeListItem'
import { storedText } from '@/common/storedText'
import { selectSpaceTexts } from '@/common/team/spaceSelectorTexts'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { userInfo } from '@/store/userInfo'
import {
  isWorkspaceUsable,
  loadWorkspaceChoice,
  localListKey,
  storedUserToken,
  teamSession,
  workspaceBoot,
} from '@/store/workspaceSession'
import { freshCollections, type HomeCollectionsState, type WorkspaceIdentity } from './homeState'

/** What the last start left behind: it is shown until the space is there. */
interface HomePreview {
  /** The login that it belongs to. */
  token: string
  account: string
  /** "" for the personal space. */
  teamId: string
  identity: WorkspaceIdentity
  files: HomeListItem[]
  /** False when nothing is known of the records, which isn't the same as none. */
  cacheKnown: boolean
}

export function loadCachedHomePreview(copy: HomeTexts, locale: string): HomePreview | null {
  const token = storedUserToken()
  const info = coerceObject(parseJson(storedText('info')))
  const account = trimmedString(info.user_id)
  // Both are needed later: the account finds the cached list, and the token shows whether the
  // login is still the same.
  if (!token || !account) return null

  const teamId = loadWorkspaceChoice(account, hostFor('api'))
  const cached = parseJson(storedText(localListKey(account, teamId)))
  // Anything but an array counts as no entries, yet `cacheKnown` below still tells it from a list
  // that is really empty.
  const entries = Array.isArray(cached) ? cached : []
  const records = entries.map(toCachedListRecord).filter((record) => record !== null)
  // Nobody knows yet whether the record is still there: its page tells.
  const files = toHomeListItems(records, copy, locale).map((file) => ({
    ...file,
    canManage: false,
  }))
  // A cached `[]` makes `cacheKnown` true; three entries of which none can be read make it false,
  // so the page won't claim that there are no records.
  return {
    token,
    account,
    teamId,
    identity: teamId
      ? teamIdentity(account, teamId, locale)
      : personalIdentity(account, info, copy),
    files,
    cacheKnown: Array.isArray(cached) && (entries.length === 0 || files.length > 0),
  }
}

function teamIdentity(account: string, teamId: string, locale: string): WorkspaceIdentity {
  // Only the team's id is at hand here, so a general text takes the place of its name.
  const key = `preview:team:${account}:${teamId}`
  return { key, type: 'team', name: selectSpaceTexts(locale).teams, avatar: '' }
}

function personalIdentity(account: string, info: JsonObject, copy: HomeTexts): WorkspaceIdentity {
  const nickname = trimmedString(info.nickname)
  return {
    key: `preview:personal:${account}`,
    type: 'personal',
    name: nickname ? nickname + copy.spaceSuffix : copy.personal,
    avatar: resolveAvatarUrl(trimmedString(info.avatar), hostFor('images')),
  }
}

/** Whether the preview is better than what is known of the space itself. */
export function isPreviewBetter(preview: HomePreview, state: HomeCollectionsState): boolean {
  const { token, account, teamId, files } = preview
  if (token !== storedUserToken()) return false
  // An empty `user_id` doesn't rule the preview out: then the token alone decides.
  if (userInfo.user_id && userInfo.user_id !== account) return false
  if (!isWorkspaceUsable()) {
    // During the start the session may have no team yet or already the expected one. Any other
    // team id means that a different space is coming.
    return workspaceBoot.status === 'loading' && ['', teamId].includes(teamSession.teamId)
  }
  if (teamSession.teamId !== teamId) return false
  // Once the first load has finished, the preview wins only offline, when it has files and the
  // live list is empty.
  return !state.allReady || (!isConnected() && files.length > 0 && state.all.length === 0)
}

export function previewCollections({ files, cacheKnown }: HomePreview): HomeCollectionsState {
  const state = freshCollections()
  // The rest comes with the space.
  for (const status of Object.values(state.status)) status.loading = true
  if (!cacheKnown) return state
  // The other lists are getters over `status`, so only these two can be assigned.
  Object.assign(state, { all: files, allReady: true })
  Object.assign(state.status.all, { ready: true, loading: false, hasMore: false })
  return state
}
