import { onTestFinished } from 'vitest'
import { h, render, type Component } from 'vue'

/** Draws a component for one test. The answer draws it again with some properties changed. */
export function draw(component: Component, props: object, slot?: () => unknown) {
  const host = document.createElement('div')
  host.style.cssText = 'position: fixed; inset: 0'
  document.body.append(host)
  onTestFinished(() => {
    render(null, host)
    host.remove()
  })

  let current = {}
  const redraw = (changed: object) => {
    current = { ...current, ...changed }
    render(h(component, current, slot), host)
  }
  redraw(props)
  return redraw
}

/** Draws a component that is driven by calls, and answers what can be called. */
export function drawDriven<Made extends abstract new (...args: never) => unknown>(
  component: Made,
  props: object = {},
  slot?: () => unknown,
) {
  const drawn: { instance?: InstanceType<Made> } = {}
  const ref = (instance: unknown) => void (drawn.instance = instance as InstanceType<Made>)
  draw(() => h(component as unknown as Component, { ...props, ref }, slot), {})
  if (!drawn.instance) throw new Error('nothing was drawn')
  return drawn.instance
}
