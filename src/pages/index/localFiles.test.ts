/*
 * Checks which records of a team `useLocalFiles` lists while another space is current, and again
 * once the team's own space is.
 */
import { expect, test } from 'vitest'
import { ref } from 'vue'
import { selectHomeTexts } from '@/common/i18n/homeTexts'
import { captureWorkspaceContext, workspaceScopeKey } from '@/common/team/workspaceContext'
import { createLocalRecord, updateRecord } from '@/store/listStore'
import { teamSession } from '@/store/workspaceSession'
import { useLocalFiles } from './localFiles'

test('who has left a team sees what waits on the phone, but not what has arrived there', async () => {
  const { localFiles } = useLocalFiles(ref(selectHomeTexts('en-US')))
  const names = () => localFiles.value.map(({ title }) => title)
  // Both records are made for team `t1`, although the session isn't in that team yet.
  const creation_scope = workspaceScopeKey({ ...captureWorkspaceContext(), teamId: 't1' })
  const arrived = await createLocalRecord({ name: 'Arrived', status: 'download', creation_scope })
  await createLocalRecord({ name: 'Waits', status: 'download', creation_scope })
  // The `public_id` makes the difference: without one, a record is listed whatever its space.
  await updateRecord(arrived.id, { status: 'create_pending', public_id: 'aud_1' })
  expect(names()).toEqual(['Waits'])

  // Until the team's own list shows it.
  teamSession.teamId = 't1'
  expect(names()).toEqual(['Waits', 'Arrived'])
})
