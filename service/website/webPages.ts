import { html, raw } from 'hono/html'
import { fileURLToPath } from 'node:url'

let script: Promise<string> | undefined

/**
 * The pages that the app shows inside its own: mind maps and documents. They run without an origin
 * and may load nothing from here, so that their script and styles stand in them.
 */
export async function webPages() {
  script ??= bundle()
  const code = await script.catch((failure) => {
    script = undefined
    throw failure
  })
  return html`<!doctype html>
    <html>
      <meta charset="utf-8" />
      <meta name="viewport" content="width=device-width, initial-scale=1" />
      <meta name="referrer" content="no-referrer" />
      <style>
        body {
          margin: 0;
          background: #fff;
        }
        .map {
          display: block;
          width: 100vw;
          height: 100dvh;
          cursor: grab;
          touch-action: none;
          -webkit-user-select: none;
          user-select: none;
        }
        .document {
          max-width: 794px;
          margin: 0 auto;
          padding: 20px 16px 40px;
        }
        .note {
          display: grid;
          place-items: center;
          height: 100dvh;
          margin: 0;
          color: #6b6b6b;
          font:
            15px/1.6 system-ui,
            sans-serif;
        }
      </style>
      <body></body>
      <script>
        ${raw(code)}
      </script>
    </html>`
}

async function bundle(): Promise<string> {
  const { build } = await import('vite')
  const built = await build({
    configFile: false,
    publicDir: false,
    logLevel: 'error',
    build: {
      write: false,
      target: 'es2022',
      lib: {
        entry: fileURLToPath(new URL('./h5/main.ts', import.meta.url)),
        formats: ['iife'],
        name: 'page',
      },
    },
  })
  const outputs = 'on' in built ? [] : [built].flat()
  const code = outputs.flatMap(({ output }) => output).map((part) => 'code' in part && part.code)
  // Nothing in the script may end the element in which it stands.
  return code
    .filter(Boolean)
    .join('\n')
    .replace(/<\/(?=script)/gi, '<\\/')
}
