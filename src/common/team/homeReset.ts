import { ref } from 'vue'

/**
 * The user whose space has ended or changed while another page was in front: the home page starts
 * anew for them when it is shown. "" for nobody.
 */
export const pendingHomeReset = ref('')
