import { pos } from '../../../pos/state'
import { typingPlaces } from '../../../shell/tables/focus'
import { confirmManualPixReceived } from '../confirm'
import { charges } from '../state'
import { confirmParkedManualPix } from './finish'
import { parkedById } from './list'

/** Alt+Enter: the PIX in front is received, wherever the focus is. */
function receive(event: KeyboardEvent): void {
  const pressed = event.key === 'Enter' && event.altKey && !event.ctrlKey && !event.metaKey
  if (!pressed || event.repeat || event.defaultPrevented) return
  if (event.target instanceof Element && event.target.closest(typingPlaces)) return
  const { checkoutOpen, charge, busy } = pos()
  const current = checkoutOpen && charge?.type === 'pix-manual' && !charge.approved && !busy && !charges().changing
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
  return () => window.removeEventListener('keydown', receive, true)
}
