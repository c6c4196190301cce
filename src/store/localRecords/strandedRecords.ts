import { shallowRef } from 'vue'
import { captureAsker } from '@/common/team/spaceError'
import { fetchAllTeams } from '@/common/team/teamList'
import { captureWorkspaceContext, readWorkspaceScope } from '@/common/team/workspaceContext'
import type { RecordingItem } from '@/common/types/recording'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { LocalListStore } from './localList'

const stranded = shallowRef<ReadonlySet<number>>(new Set())

/**
 * Whether nobody will ever confirm the record: its user no longer has the team that it was sent to. The
 * team has ended, or goes by an ID that this phone hasn't heard of.
 */
export const isStranded = ({ id }: RecordingItem): boolean => stranded.value.has(id)

export async function findStrandedRecords() {
  const { account, server, teamId } = captureWorkspaceContext()
  const elsewhere = LocalListStore.list.flatMap(({ id, status, creation_scope = '' }) => {
    const owner = status === 'create_pending' ? readWorkspaceScope(creation_scope) : undefined
    const isOwn = owner && owner.account === account && owner.server === server
    return isOwn && owner.teamId && owner.teamId !== teamId ? [{ id, team: owner.teamId }] : []
  })
  if (!elsewhere.length) {
    if (stranded.value.size) stranded.value = new Set()
    return
  }
  if (!isConnected()) return
  // Without an answer, what is known stays.
  const teams = await fetchAllTeams(captureAsker()).catch(() => null)
  if (!teams) return
  const lost = elsewhere.filter(({ team }) => !teams.some(({ id }) => id === team))
  stranded.value = new Set(lost.map(({ id }) => id))
}
