import { pos, usePos } from '../../pos/state'

/*
 * Whoever knows the keys presses how the customer pays, and goes on: the amount, Enter. As long as the payment waits for
 * something, the till would take that for goods. It is kept here, and pressed again in the payment.
 */

/** What has just been drawn still forgets what is written into it. */
const settledAfterMs = 30

let kept: KeyboardEvent[] = []
let pressing = false
/** When the payment began to open, until the key that did it has gone by. */
let begunAt = 0

/** From before the till itself listens, or its ear would be first. */
export function keepKeysForPayment(): void {
  globalThis.addEventListener?.('keydown', keep, true)
  usePos.subscribe(({ paying }, before) => {
    if (paying.at === 'opening' && before.paying.at !== 'opening') begunAt = performance.now()
    if (before.paying.at === 'opening' && paying.at !== 'opening' && kept.length) setTimeout(handOver, settledAfterMs)
  })
}

function keep(event: KeyboardEvent): void {
  if (pressing || (pos().paying.at !== 'opening' && !kept.length)) return
  // Pressed again, it would ask for the other ways of paying.
  const hasBegun = event.defaultPrevented && event.timeStamp < begunAt
  begunAt = 0
  if (hasBegun) return
  event.preventDefault()
  event.stopImmediatePropagation()
  if (!event.repeat) kept.push(event)
}

function handOver(): void {
  // What was meant for a payment that did not come about means nothing to the sale.
  if (!pos().checkoutOpen) kept = []
  const opens = kept.findIndex(({ key }) => key.length > 1)
  const now = opens < 0 ? kept : kept.slice(0, opens + 1)
  pressing = true
  now.forEach(press)
  pressing = false
  kept = kept.slice(now.length)
  // The next ones belong to what this one has opened, as soon as it is there.
  if (kept.length) setTimeout(handOver, settledAfterMs)
}

/** With all that the browser does for a key that somebody presses. */
function press(event: KeyboardEvent): void {
  const place = document.activeElement ?? document.body
  if (!place.dispatchEvent(new KeyboardEvent(event.type, event))) return
  if (event.key === 'Enter' && place instanceof HTMLButtonElement) place.click()
  // The browser would write into the field that was left last.
  if (!document.activeElement?.matches('input, textarea')) return
  if (event.key.length === 1) document.execCommand('insertText', false, event.key)
  else if (event.key === 'Backspace') document.execCommand('delete')
}
