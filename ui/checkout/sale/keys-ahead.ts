import { pos, usePos } from '../../pos/state'

/*
 * Whoever knows the keys presses how the customer pays, and goes on: the amount, Enter. As long as the payment waits for
 * something, the till would take that for goods. It is kept here, and pressed again in the payment.
 */

/** What has just been drawn still forgets what is written into it. */
const settledAfterMs = 30

let kept: KeyboardEvent[] = []

/** From before the till itself listens, or its ear would be first. */
export function keepKeysForPayment(): void {
  globalThis.addEventListener?.('keydown', keep, true)
  usePos.subscribe(({ paying }, before) => {
    if (before.paying.at === 'opening' && paying.at !== 'opening' && kept.length) setTimeout(handOver, settledAfterMs)
  })
}

function keep(event: KeyboardEvent): void {
  if (pos().paying.at !== 'opening' && !kept.length) return
  event.preventDefault()
  event.stopImmediatePropagation()
  if (!event.repeat) kept.push(event)
}

function handOver(): void {
  const keys = kept
  kept = []
  // What was meant for a payment that did not come about means nothing to the sale.
  if (pos().checkoutOpen) keys.forEach(press)
}

/** With all that the browser does for a key that somebody presses. */
function press(event: KeyboardEvent): void {
  const place = document.activeElement ?? document.body
  if (!place.dispatchEvent(new KeyboardEvent(event.type, event))) return
  if (event.key.length === 1) document.execCommand('insertText', false, event.key)
  else if (event.key === 'Backspace') document.execCommand('delete')
  else if (event.key === 'Enter' && place instanceof HTMLButtonElement) place.click()
}
