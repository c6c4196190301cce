import type { LoadError } from '@/common/contentLoad'
import { writeFailure } from '@/common/failureText'
import { coerceObject } from '@/common/json'
import { latestRun } from '@/common/latestRun'
import { lookUp, written } from '@/common/lookup'
import { SpaceError, spaceFailureOf, type SpaceFailure } from '@/common/team/spaceError'
import { sendInSpace } from '@/common/team/spaceWork'
import { fetchCurrentTeam, updateMemberProfile } from '@/common/team/teamApi'
import { createTeamLoad, teamErrorKind } from '@/common/team/teamLoad'
import { teamRequests, type AskTeam } from '@/common/team/teamRequests'
import { spaceIdentity } from '@/store/spaceIdentity'
import { effectiveAuthToken } from '@/store/workspaceSession'
import {
  parseTeamProfile,
  readProfileFields,
  resolveMemberAvatarUrl,
  type ProfileFallback,
  type TeamProfile,
} from './teamProfile'

type ProfileSaveError = LoadError | 'invalidName' | 'avatarFormat' | 'avatarFailed'

interface TeamProfileState {
  model: TeamProfile | null
  loading: boolean
  saving: boolean
  /** Why the last load failed. */
  error: LoadError
  /** Why the last change failed. */
  saveError: ProfileSaveError
  /** What the service says of that. */
  saveWords: string
}

export const freshTeamProfile = (): TeamProfileState => ({
  model: null,
  loading: false,
  saving: false,
  error: '',
  saveError: '',
  saveWords: '',
})

/** A new nickname, or the file of a new picture. */
export type ProfileChange = { kind: 'name'; value: string } | { kind: 'avatar'; path: string }

interface Page {
  /** The team that the page was opened for is the current one. */
  allowed: () => boolean
  online: () => boolean
  fallback: () => ProfileFallback
  /** Address of the images host. */
  imageBase: () => string
  /** Gives the key of the picture. */
  upload: (path: string) => Promise<string>
  /** The team calls or shows the user differently. */
  changed: () => void
}

const longestName = 50

/** Loads what the user is in the current team, and changes what it calls and shows of them. */
export function createTeamProfileController(state: TeamProfileState, page: Page) {
  const { allowed, online, fallback, imageBase, upload, changed } = page
  const lives = latestRun(spaceIdentity)
  let isAlive = lives.start()
  const profile = createTeamLoad(state, {
    contents: ['member'],
    allowed,
    online,
    read: async (ask) => ({ model: await readModel(ask) }),
    failed: dropIfRefused,
  })

  const readModel = async (ask: AskTeam) =>
    parseTeamProfile(await ask(fetchCurrentTeam), fallback(), imageBase())

  function dropIfRefused(error: LoadError) {
    if (error === 'login' || error === 'forbidden') Object.assign(state, { model: null, error })
  }

  /** Never rejects: the state tells how it went. */
  async function load() {
    if (!state.saving) await profile.load()
  }

  /** Shows what it is by now. Rejects with a `SpaceError`. */
  async function read(isAwaited: () => boolean) {
    const model = await readModel(teamRequests({ online, allowed, isWanted: isAlive }))
    if (isAwaited()) state.model = model
    return model
  }

  /** Whether it is saved and shown here. What was confirmed is sent though the page closes. */
  async function save(change: ProfileChange): Promise<boolean> {
    if (state.saving || state.loading || !state.model) return false
    const isHere = isAlive
    const owner = spaceIdentity()
    Object.assign(state, { saving: true, saveError: '', saveWords: '' })
    let saved: TeamProfile | null = null
    try {
      saved = await send(change, state.model.publicId)
    } catch (failure) {
      // Also for who has left the page: they still believe that it is saved.
      if (owner === spaceIdentity()) noteFailure(failure)
    }
    if (!isHere()) return false
    state.saving = false
    if (saved) Object.assign(state, { model: saved, error: '' })
    // The user knows already why it was refused: they may be somebody else in the team by now.
    else if (!state.saveError) void load()
    return saved !== null
  }

  /** Null: there is nothing to tell. Rejects with a `SpaceError`. */
  async function send(change: ProfileChange, memberId: string): Promise<TeamProfile | null> {
    const name = change.kind === 'name' ? change.value.trim() : ''
    const isName = change.kind === 'name'
    if (isName && (!name || name.length > longestName)) throw new SpaceError('name')
    const ask = teamRequests({ online, allowed })
    let known: TeamProfile | undefined
    let avatar = ''
    const answer = await sendInSpace(
      'profile',
      async () => {
        known = await readModel(ask)
        if (isName && name === known.name) return written()
        // Of this team, wherever the user is once the picture is uploaded.
        const token = effectiveAuthToken()
        if (!isName) avatar = await upload(change.path)
        return updateMemberProfile(token, isName ? { display_name: name } : { avatar })
      },
      {
        name: `member:${memberId}`,
        find: lookUp(
          () => fetchCurrentTeam(effectiveAuthToken()),
          (data) => {
            const member = coerceObject(data).current_member
            const now = readProfileFields(member, '')
            return (isName ? now.name === name : now.avatar.includes(avatar)) && { member }
          },
        ),
        taken: changed,
      },
    )
    if (!answer || !known) return null
    if (answer.code !== 200) {
      throw new SpaceError(answer.code === 401 ? 'login' : 'failed', writeFailure(answer, ''))
    }
    const told = readProfileFields(coerceObject(answer.data).member, imageBase())
    return {
      ...known,
      publicId: told.publicId || known.publicId,
      name: told.name || name || known.name,
      avatar: told.avatar || resolveMemberAvatarUrl(avatar, imageBase()) || known.avatar,
    }
  }

  function noteFailure(failure: unknown) {
    const kind = spaceFailureOf(failure)
    if (kind === 'stale') return
    state.saveError = saveErrors[kind] ?? teamErrorKind(failure)
    if (failure instanceof SpaceError) state.saveWords = failure.detail
    dropIfRefused(teamErrorKind(failure))
  }

  /** The page has closed, or shows another space. */
  function reset() {
    profile.cancel()
    isAlive = lives.start()
    Object.assign(state, freshTeamProfile())
  }

  return { load, read, save, reset }
}

const saveErrors: Partial<Record<SpaceFailure, ProfileSaveError>> = {
  name: 'invalidName',
  avatarFormat: 'avatarFormat',
  avatar: 'avatarFailed',
}
