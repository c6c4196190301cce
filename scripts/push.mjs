/*
 * Sends one push message through the local service and tells by the exit code whether an app got
 * it. The first word behind the command picks the message, the second names the recording. An
 * unknown or incomplete order prints the help and ends with 1, a wish for help with 0.
 */
import { join } from 'node:path'
import { parseArgs } from 'node:util'
import { home } from './home.mjs'
import { installPackages } from './packages.mjs'

const help = `Sends a push message to the app, which has to be open.

  npm run push                       It is time to record.
  npm run push -- completed aud_1    This recording is ready; a tap opens it.
  npm run push -- shared shr_1       Somebody has shared this recording.`

const pushes = {
  reminder: ['recording.scheduled.reminder', 'Time to record', 'Tap to start.'],
  completed: ['audio.file.completed', 'Your recording is ready', 'Tap to read it.'],
  shared: ['audio.file.shared', 'A recording for you', 'Somebody has shared it with you.'],
}

const { positionals, values } = parseArgs({
  allowPositionals: true,
  strict: false,
  options: {
    // For a service that keeps its data elsewhere.
    data: { type: 'string', default: join(home, 'data') },
    help: { type: 'boolean', short: 'h' },
  },
})
const [name = 'reminder', id = ''] = positionals
/**
 * Searching the entries finds own keys alone, so a word like "toString" counts as unknown and not
 * as an inherited function.
 */
const push = Object.entries(pushes).find(([known]) => known === name)?.[1]

if (values.help || !push || (!id && name !== 'reminder')) {
  console.log(help)
  process.exitCode = values.help ? 0 : 1
} else {
  // The order matters: tsx is itself a package, so it loads after the installation, and it has to
  // be registered before a TypeScript file is imported.
  installPackages()
  const { register } = await import('tsx/esm/api')
  register()
  const { giveCommand } = await import('../service/commands.ts')
  const [type, title, content] = push
  const order = { type, title, content, public_id: id }
  // A failed call becomes undefined, which is told apart below from an answer that reached nobody.
  const answer = await giveCommand(String(values.data), 'push', order).catch(() => undefined)
  if (answer?.reached) {
    console.log('Sent.')
  } else {
    const isRunning = answer !== undefined
    console.error(
      isRunning ? 'The app is not open.' : 'The service does not run. Start it with: npm start',
    )
    process.exitCode = 1
  }
}
