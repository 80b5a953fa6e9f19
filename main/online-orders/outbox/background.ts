import { networkGone } from '../../frame/remote/network'
import { getSetting } from '../../frame/settings'
import { flushSeenAcks, flushViewAcks } from './acknowledgements'
import { flushOrderActions } from './send-actions'

/** Tells the cloud what it doesn't know yet. Nobody waits for it, and what can't go now goes with the next round. */
export function sendOrderNews(): void {
  if (!getSetting('auth_token') || networkGone()) return
  for (const flush of [flushOrderActions, flushSeenAcks, flushViewAcks]) flush().catch(() => {})
}
