import { leavePage } from '@/common/leavePage'
import { until } from '@/common/until'
import { openPages } from '@/platform/pages/pages'
import { accessNotice } from '../accessNotice'

export const recordingPage = 'pages/recording/index'

/** No recording may begin, and the user is being told why: perhaps by a notice that the page shows. */
export async function leaveAfterRefusal() {
  await until(() => accessNotice.current?.route !== recordingPage)
  await closeRecordingPage()
}

/** What the user has opened above it stays: the page goes as soon as it is on top. */
export async function closeRecordingPage() {
  if (await isBackOnRecordingPage()) await leavePage()
}

/** Resolves when the open recording page is on top; with false when it closes, or there is none. */
export async function isBackOnRecordingPage(): Promise<boolean> {
  const page = openPages().findLast(({ route }) => route === recordingPage)
  const isTop = () => page !== undefined && openPages().at(-1) === page
  await until(() => isTop() || !openPages().some((open) => open === page))
  return isTop()
}
