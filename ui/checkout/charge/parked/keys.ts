/*
 * Lets Alt+Enter confirm a manual PIX from anywhere on the page. The charge at the open checkout
 * comes before a parked one that is shown, and a key press that meets neither goes on untouched.
 */
import { pos } from '../../../pos/state'
import { belongsToField } from '../../../shell/shortcuts/belongs-to-field'
import { confirmManualPixReceived } from '../confirm'
import { charges } from '../state'
import { confirmParkedManualPix } from './finish'
import { parkedById } from './list'

/** Alt+Enter: the PIX in front is received, wherever the focus is. */
function receive(event: KeyboardEvent): void {
  const pressed = event.key === 'Enter' && event.altKey && !event.ctrlKey && !event.metaKey
  // A key that is held down repeats, and would confirm again.
  if (!pressed || event.repeat || event.defaultPrevented) return
  if (belongsToField(event)) return
  const { checkoutOpen, paying } = pos()
  const current = checkoutOpen && paying.at === 'waiting' && paying.charge.type === 'pix-manual'
  const parked = parkedById(charges().shownId)
  const shown = parked?.type === 'pix-manual' && parked.status === 'waiting'
  if (!current && !shown) return
  event.preventDefault()
  event.stopPropagation()
  if (current) confirmManualPixReceived()
  else confirmParkedManualPix(parked!)
}

export function listenForReceipt(): () => void {
  window.addEventListener('keydown', receive, true)
  // The capture flag must be the same as when adding, or the listener would stay.
  return () => window.removeEventListener('keydown', receive, true)
}
