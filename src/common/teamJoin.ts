import { reactive } from 'vue'

/** The invitation to a team that the user has not answered yet. */
export const pendingTeamJoin = reactive({
  token: '',
  region: '' as '' | 'mainland' | 'international',
  revision: 0,
})
