import style from './startScreen.css?inline'
import { declareLanguage, systemLocale, systemText } from '../systemTexts'
import type { Locale, Text } from '@/texts'

export interface StartNote {
  title: Text
  text: Text
  /** The buttons; without them there is nothing to decide. */
  yes?: Text
  no?: Text
}

export type StartScreen = ReturnType<typeof openStartScreen>

/** What the phone has to say or ask before the app's own modules load. */
export function openStartScreen() {
  const sheet = document.createElement('style')
  sheet.textContent = style
  const screen = document.createElement('main')
  screen.className = 'start-screen'
  document.head.append(sheet)
  document.body.append(screen)

  let shown: StartNote | undefined
  let language: Locale | undefined
  let answer: Promise<boolean> | undefined

  return {
    /**
     * Whether the user said yes. Shown again, a note stays as it is and so does its answer, unless the
     * app's language has only been found since.
     */
    show(note: StartNote): Promise<boolean> {
      if (note !== shown || language !== systemLocale() || !answer) {
        shown = note
        language = systemLocale()
        declareLanguage()
        answer = new Promise((resolve) => {
          screen.replaceChildren(...elementsOf(note, resolve))
        })
      }
      return answer
    },
    close() {
      screen.remove()
      sheet.remove()
    },
  }
}

function elementsOf({ title, text, yes, no }: StartNote, answer: (yes: boolean) => void) {
  const icon = document.createElement('img')
  icon.src = '/static/icon.svg'
  icon.alt = ''
  return [
    icon,
    textElement('h1', title),
    textElement('p', text),
    ...(yes ? [button(yes, () => answer(true))] : []),
    ...(no ? [button(no, () => answer(false))] : []),
  ]
}

function button(text: Text, tapped: () => void) {
  const element = textElement('button', text)
  element.addEventListener('click', tapped)
  return element
}

function textElement(tag: string, text: Text) {
  const element = document.createElement(tag)
  element.textContent = systemText(text)
  return element
}
