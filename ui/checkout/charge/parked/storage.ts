import { isConfirmed, isCustomerCredit } from '../../../pos/figures'
import { chargeOf } from '../../../pos/payments/paying'
import { pos, setPos, usePos } from '../../../pos/state'
import { pendingChargesKey } from '../../../pos/tabs'
import type { ParkedCharge, PaymentRow, PendingCharge, TablePartial } from '../../../pos/types'
import { notify } from '../../../shell/kit/notices/notify'
import { readStored, store } from '../../../shell/stored'
import { buildSalePayload } from '../../sale/payload'
import { showParkedCharge } from '../state'
import { isSettled } from '../steps'
import { tablePartials } from '../table-partials'
import { bringSaleBack } from './bring-back'
import { keptAgreement, keptCharge, keptParked, keptPartial, keptRows, keptSale } from './kept'
import { openFreeTab, parkedRecord } from './park'

const baseKey = 'quorvoonline:pdv-pending-payments:v1'

/**
 * The charges that waited when the page was closed. A sale that was just being stored waits again: storing it once more
 * under the same id changes nothing. However many there are, each may have been paid, so none is left out.
 */
function loadPendingCharges(key: string): ParkedCharge[] {
  const stored = readStored(key) ?? readStored(baseKey)
  return (Array.isArray(stored) ? (stored as (ParkedCharge | null)[]) : []).flatMap(charge => {
    const { id, tabId, type, status = 'waiting', context } = charge ?? ({} as Partial<ParkedCharge>)
    if (!id || !tabId || !context || !['pix', 'pix-manual'].includes(type ?? '')) return []
    if (!['waiting', 'processing', 'releasing', 'error'].includes(status)) return []
    return { ...keptParked(charge!), status: status === 'error' ? status : ('waiting' as const) }
  })
}

/** A payment that was under way when the page went: its parts, the charge, and the sale that it was for. */
type OpenPayment = Pick<ParkedCharge, 'tabId' | 'context' | 'agreement'> & {
  payments: PaymentRow[]
  charge: PendingCharge | null
  /** It pays this part of a table's bill and not the whole sale. */
  tablePartial: TablePartial | null
}

const keptPayment = ({ tabId, context, agreement, payments, charge, tablePartial }: OpenPayment): OpenPayment => ({
  tabId,
  context: keptSale(context),
  agreement: keptAgreement(agreement),
  payments: keptRows(payments),
  charge: charge && keptCharge(charge),
  tablePartial: keptPartial(tablePartial),
})

const openKey = (key: string) => `${key}:open`

/** Money that came in for a sale which is not stored yet, or may come in any moment. */
function openPayment(): OpenPayment | null {
  const { paymentRows: payments, agreement } = pos()
  const charge = chargeOf()
  const received = payments.some(row => isConfirmed(row) && !isCustomerCredit(row))
  const expected = charge !== null && !charge.type.startsWith('manual-')
  if (!received && !expected) return null
  const context = { ...buildSalePayload(), parked: true as const }
  const tablePartial = charge?.tablePartial ?? tablePartials.form?.() ?? null
  return keptPayment({ tabId: context.tabId, context, agreement, payments, charge, tablePartial })
}

/** Whose payments are kept now. */
let owner = ''

function openStoredPayments(): void {
  owner = pendingChargesKey()
  const mine = owner
  const stored = readStored(openKey(mine)) as OpenPayment | null
  const left = stored?.tabId && stored.context ? keptPayment(stored) : null
  store(openKey(mine), left)
  setPos({ parkedCharges: loadPendingCharges(mine) })
  // From before operators had their own: whoever came first has them now.
  store(baseKey, null)
  // Whoever changed the operator is still putting that operator's tabs on the screen.
  if (left) queueMicrotask(() => owner === mine && restorePayment(left))
}

/**
 * Keeps every payment that is not a stored sale yet beyond the life of the page, for each operator apart, and brings it
 * back with them.
 */
export function keepChargesStored(): void {
  usePos.subscribe((now, before) => {
    if (!now.operator) return
    const changed = now.operator !== before.operator || now.companyScope !== before.companyScope
    if (changed && (!before.operator || pendingChargesKey() !== owner)) return openStoredPayments()
    if (now.parkedCharges !== before.parkedCharges) store(owner, now.parkedCharges.map(keptParked))
    if (chargeOf(now) !== chargeOf(before) || now.paymentRows !== before.paymentRows)
      store(openKey(owner), openPayment())
  })
}

/** Everything is paid, only the sale could not be stored. */
function paidCharge(payments: readonly PaymentRow[]): PendingCharge | null {
  const index = payments.findLastIndex(row => isConfirmed(row) && row.methodKind === 'pix')
  if (index < 0 || !payments.every(isSettled)) return null
  return {
    type: 'pix-manual',
    provider: payments[index]!.provider,
    index,
    payments: [...payments],
    startedAt: Date.now(),
    approved: true,
    paymentId: payments[index]!.externalPaymentId ?? '',
    stepNumber: index + 1,
    stepTotal: payments.length,
    confirmedBefore: 0,
    remainingAfter: 0,
  }
}

/**
 * A PIX that was all that the sale still needed goes on in the background, where it is finished as the same sale. With
 * other parts left to pay, or the guests of a table still there, the payment opens again as it was.
 */
function restorePayment(open: OpenPayment): void {
  const { tabId, context, payments, charge: left, tablePartial } = open
  const charge = left ?? paidCharge(payments)
  const others = charge ? payments.filter((_, index) => index !== charge.index) : payments
  const background = charge && ['pix', 'pix-manual'].includes(charge.type) && !tablePartial && !charge.creditTerms529
  if (background && others.every(isSettled)) finishInBackground({ ...open, charge })
  else if (bringSaleBack({ tabId, context })) continuePayment(open)
}

function continuePayment({ payments, charge, agreement, tablePartial }: OpenPayment): void {
  setPos({
    paymentRows: payments,
    agreement,
    paying: charge && !charge.approved ? { at: 'waiting', charge } : { at: 'choosing' },
    checkoutOpen: true,
    splitMode: payments.length > 1 ? 'second' : 'single',
  })
  if (tablePartial) tablePartials.openForm?.(tablePartial)
  notify('O pagamento desta venda continua de onde parou. Confira o que já foi recebido.', 'warning')
}

function finishInBackground(open: OpenPayment & { charge: PendingCharge }): void {
  const { tabId, context, agreement, payments, charge } = open
  // The provider tells by itself that it was paid; what a person had confirmed, a person has to finish.
  const known = charge.approved && (charge.type === 'pix-manual' || charge.manualOverride)
  const record: ParkedCharge = {
    ...parkedRecord({ ...charge, payments, approved: false }),
    tabId,
    tabNumber: context.tabNumber,
    tabLabel: context.tabLabel,
    agreement,
    context,
    ...(known && {
      status: 'error',
      paymentApproved: true,
      approvedExternalId: payments[charge.index]?.externalPaymentId ?? '',
      error: 'O programa foi fechado antes de a venda ser concluída.',
    }),
  }
  setPos(({ parkedCharges }) => ({
    parkedCharges: [...parkedCharges.filter(known => known.tabId !== tabId), record],
  }))
  if (pos().activeTabId === tabId) openFreeTab()
  if (known) showParkedCharge(record.id)
  notify(`${record.tabLabel || 'Uma venda'} estava aguardando um PIX. Acompanhe o recebimento no canto.`, 'warning')
}
