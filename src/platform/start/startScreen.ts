import style from './startScreen.css?inline'
import { declareLanguage, systemText } from '../systemTexts'
import type { Text } from '@/texts'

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
  declareLanguage()
  const sheet = document.createElement('style')
  sheet.textContent = style
  const screen = document.createElement('main')
  screen.className = 'start-screen'
  document.head.append(sheet)
  document.body.append(screen)

  let shown: StartNote | undefined
  let answer: Promise<boolean> | undefined

  return {
    /** Whether the user said yes. Shown again, a note stays as it is and so does its answer. */
    show(note: StartNote): Promise<boolean> {
      if (note !== shown || !answer) {
        shown = note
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
