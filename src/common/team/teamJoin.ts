import { reactive, ref } from 'vue'
import type { Region } from '@/config/hosts'
import { pageUrl } from '@/platform/pages/address'
import { isTopPage, openPage, openPages, replacePage } from '@/platform/pages/pages'

/** The invitation to a team that the user has not answered yet. */
export const pendingTeamJoin = reactive({
  token: '',
  region: '' as Region | '',
  /** Grows with every change. */
  revision: 0,
})

/** True once the home page has been drawn. Invitations wait for that: they open above it. */
export const homePageReady = ref(false)

/** Of the last invitation that was to open, and of the last one that did. */
let openedRevision = -1
let shownRevision = -1

/** The invitation that waits already is no new one. */
export function inviteToTeam(token: string, region: Region | '') {
  if (pendingTeamJoin.token === token && pendingTeamJoin.region === region) return
  setInvitation(token, region)
  openPendingTeamJoin()
}

/** Opens each invitation once. */
export function openPendingTeamJoin() {
  const { token, revision } = pendingTeamJoin
  if (!homePageReady.value || !token || revision === openedRevision) return
  openedRevision = revision
  setTimeout(() => void openJoinPage(revision))
}

async function openJoinPage(revision: number) {
  const { token, region } = pendingTeamJoin
  if (pendingTeamJoin.revision !== revision || !token || !openPages().length) return
  const open = isTopPage('pages/team/join') ? replacePage : openPage
  const isOpen = await open(pageUrl('/pages/team/join', { token, region }))
  if (isOpen) shownRevision = revision
  else clearPendingTeamJoin(token)
}

/** The invitation has been answered or left: its link, opened again, counts as new. */
export function clearPendingTeamJoin(token: string) {
  if (pendingTeamJoin.token === token) setInvitation('', '')
}

/**
 * The home page is in front: whoever went there without an answer has left the invitation, and the
 * choice of their space no longer waits for it.
 */
export function dropLeftInvitation() {
  const { token, revision } = pendingTeamJoin
  if (revision === shownRevision) clearPendingTeamJoin(token)
}

export function setInvitation(token: string, region: Region | '') {
  Object.assign(pendingTeamJoin, { token, region, revision: pendingTeamJoin.revision + 1 })
}
