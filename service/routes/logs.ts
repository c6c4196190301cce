import { hosts } from '../hosts.ts'
import { readJsonObject, readText } from '../json.ts'

/**
 * Takes the app's analytics, checks their form and drops them: they tell what somebody does all day,
 * and nobody here needs to know. The network panel of a browser shows what the app sends.
 */
hosts.logs.post('/WebTracks', async ({ req, env }) => {
  const text = await readText(env.incoming)
  const { Logs: logs, Source: source } = readJsonObject(text) ?? {}
  const isNamed = req.query('ProjectId') && req.query('TopicId') && typeof source === 'string'
  const isWhole = req.header('x-tls-bodyrawsize') === String(text.length)
  const hasLogs = Array.isArray(logs) && logs.length > 0 && logs.every(isLog)
  return new Response(null, { status: isNamed && isWhole && hasLogs ? 200 : 400 })
})

function isLog(log: unknown) {
  const values = Object.entries(log ?? {})
  return (
    values.every(([, value]) => typeof value === 'string') &&
    values.some(([name, value]) => name === 'Time' && /^\d+$/.test(value))
  )
}
