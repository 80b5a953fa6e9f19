import type { SyncReason } from '../../../../main/changes/reasons'
import { scheduleOperationalSync } from '../../../../main/changes/schedule'
import { audit } from '../../../../main/frame/audit'
import { now } from '../../../../main/frame/clock'
import { push } from '../../../../main/frame/push'
import { quietly } from '../../../../main/frame/quietly'
import { state } from '../../../../main/frame/state'

/** Tells the screens and the other computers what is stored already: a failure here takes nothing back. */
export function petshopChanged(reason: SyncReason): void {
  quietly('Sincronização do Pet Shop', () => scheduleOperationalSync(reason))
  quietly('Aviso do Pet Shop', () => push('petshop:changed', { reason, at: now() }))
}

/** Notes what was done and by whom. */
export function notePetChange(action: string, details: Record<string, unknown>): void {
  const operator = state.currentOperator
  const operatorName = operator?.name || operator?.username || ''
  quietly('Auditoria do Pet Shop', () => audit(operator?.id, action, { ...details, operatorName }))
}
