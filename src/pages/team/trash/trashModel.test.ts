/*
 * Feeds hand-made service answers to the functions that read the bin, its folders and the user's
 * role, then compares the result or expects a throw. They work on plain data, so no test needs a
 * server or shared state. toThrow matches part of the error message, which here is the kind of
 * SpaceError.
 */
import { expect, test } from 'vitest'
import { readTrashAccess, readTrashFolders, readTrashPage } from './trashModel'

test('what is being deleted for good is no file any more, but counts', () => {
  const list = [
    {
      public_id: 'aud_1',
      title: ' ',
      manager: { display_name: 'Lena' },
      deleted_at: '2024-05-03 23:30',
    },
    { audio_public_id: 'aud_2', purge_status: 'failed', deleted_at: 'soon' },
    { public_id: 'aud_3', purge_status: 'pending' },
    { public_id: 'aud_4', purge_status: 'processing' },
  ]
  // Page 1 of 2 gives more. The blank title and the unreadable time "soon" both become a dash.
  expect(readTrashPage({ list, pagination: { total: 9, total_page: 2 } }, 1)).toEqual({
    items: [
      { id: 'aud_1', title: '—', manager: 'Lena', deletedAt: '2024-05-03', failed: false },
      { id: 'aud_2', title: '—', manager: '—', deletedAt: '—', failed: true },
    ],
    purging: ['aud_3', 'aud_4'],
    more: true,
    total: 9,
  })
  // Without pagination, a page filled to its 50 entries is taken to have a successor, and the
  // total stays null.
  expect(readTrashPage({ list: Array(50).fill(list[0]) }, 1)).toMatchObject({
    more: true,
    total: null,
  })
})

// One odd entry spoils the whole page, so an unknown purge status can't pass for a deletable file.
test.each([
  [{ list: [{ public_id: 'aud_1', purge_status: 'frozen' }] }],
  [{ list: [{ title: 'No id' }] }],
  [{ list: {} }],
])('%j can not be read', (data) => {
  expect(() => readTrashPage(data, 1)).toThrow('failed')
})

test('folders keep the id that the service gave them', () => {
  const list = [
    { id: 7, created_at: '2026-05-03 09:00:00' },
    { public_id: 'fld_8', name: 'Plans', file_count: 2.5 },
  ]
  // The number 7 stays a number and also serves as the missing name; 2.5 files are cut to 2.
  expect(readTrashFolders({ list }, 1).folders).toEqual([
    { id: 7, name: '7', dateLabel: '5月3日' },
    { id: 'fld_8', name: 'Plans', dateLabel: '', fileCount: 2 },
  ])
  expect(() => readTrashFolders({ list: [{ name: 'Plans' }] }, 1)).toThrow('failed')
})

test.each([
  [{ current_member: { role: 'admin' } }, true],
  [{ team: { current_user_role: 'owner' } }, true],
  [{ role: 'guest' }, false],
])('%j: may delete for good: %j', (data, canPurge) => {
  expect(readTrashAccess(data)).toEqual({ canPurge })
})

// A disabled status outweighs even the owner role.
test.each([
  [{ current_member: { role: 'owner', status: 'disabled' } }],
  [{ current_member: { role: 'boss' } }],
  [null],
])('%j has no recycle bin', (data) => {
  expect(() => readTrashAccess(data)).toThrow('forbidden')
})
