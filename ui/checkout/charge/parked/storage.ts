import { listOf, textOf } from '../../../../common/fields'
import { createSaleTab, normalizeSaleTabs } from '../../../pos/drafts'
import { isConfirmed, isCustomerCredit } from '../../../pos/figures'
import { chargeOf } from '../../../pos/payments/paying'
import { openPaymentKey, waitForPix, waitingKey } from '../../../pos/payments/waiting'
import { pos, setPos, usePos } from '../../../pos/state'
import { currentTabs, pendingChargesKey, saleTabsKey, takeOverTabs } from '../../../pos/tabs'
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

/** Before the provider's own id, where a person has answered for the payment. */
const confirmedByHand = /^mp-manual-/

const baseKey = 'quorvoonline:pdv-pending-payments:v1'

/**
 * The charges that waited when the page was closed. A sale that was just being stored waits again: storing it once more
 * under the same id changes nothing. However many there are, each may have been paid, so none is left out.
 */
function loadPendingCharges(keys: readonly string[]): ParkedCharge[] {
  const stored = keys.flatMap(key => listOf(readStored(key)) as (ParkedCharge | null)[])
  return stored.flatMap(charge => {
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

const isMoneyThere = (rows: readonly PaymentRow[]): boolean =>
  rows.some(row => isConfirmed(row) && !isCustomerCredit(row))

/** Money that came in for a sale which is not stored yet, or may come in any moment. */
function openPayment(): OpenPayment | null {
  const { paymentRows: payments, agreement } = pos()
  const charge = chargeOf()
  const received = isMoneyThere(payments)
  const expected = charge !== null && !charge.type.startsWith('manual-')
  if (!received && !expected) return null
  const context = { ...buildSalePayload(), parked: true as const }
  const tablePartial = charge?.tablePartial ?? tablePartials.form?.() ?? null
  return keptPayment({ tabId: context.tabId, context, agreement, payments, charge, tablePartial })
}

function storedPayment(key: string): OpenPayment | null {
  const stored = readStored(key) as OpenPayment | null
  return stored?.tabId && stored.context ? keptPayment(stored) : null
}

/** Who stands at the till, by the key of their tabs, and where its payments are kept. */
let owner = ''
let kept = ''

function openStoredPayments(): void {
  owner = saleTabsKey()
  kept = waitingKey()
  const mine = owner
  // An earlier version kept them for each operator apart, and one before that for nobody.
  const keys = [...new Set([kept, pendingChargesKey(), baseKey])]
  const open = keys.map(openPaymentKey).find(readStored) ?? openPaymentKey(kept)
  const left = storedPayment(open)
  const parkedCharges = loadPendingCharges(keys)
  store(open, null)
  store(openPaymentKey(kept), left)
  store(kept, parkedCharges.map(keptParked))
  for (const old of keys.slice(1)) store(old, null)
  setPos({ parkedCharges })
  // Whoever changed the operator is still putting that operator's tabs on the screen.
  queueMicrotask(() => {
    if (owner !== mine) return
    takeOver(left)
    if (left && hasTab(left)) restorePayment(left)
    // What goes on in the background is no longer in front.
    store(openPaymentKey(kept), openPayment())
    for (const old of keys.slice(1)) restoreBeside(openPaymentKey(old))
  })
}

/**
 * Whether the sale still has a tab. One that was stored or thrown away has none, and an earlier version left its PIX here all
 * the same. Money that came in is never forgotten: such a sale gets its tab again.
 */
function hasTab({ tabId: id, payments }: OpenPayment): boolean {
  const tabs = currentTabs()
  if (tabs.some(tab => tab.id === id)) return true
  if (!isMoneyThere(payments)) return false
  setPos({ tabs: normalizeSaleTabs([...tabs, { ...createSaleTab(tabs.length + 1), id }]) })
  return true
}

/** Another operator's payment may be in front already: a PIX goes on beside it, anything else waits for its turn. */
function restoreBeside(key: string): void {
  const other = storedPayment(key)
  const charge = other && backgroundCharge(other)
  if (!charge) return
  finishInBackground({ ...other, charge })
  store(key, null)
}

/** Customers go on paying when somebody else comes to the till: their sales are that person's now. */
function takeOver(left: OpenPayment | null): void {
  const before = readStored(`${kept}:tabs`)
  store(`${kept}:tabs`, owner)
  const { parkedCharges } = pos()
  const waiting = [...parkedCharges, ...(left ? [left] : [])].map(({ tabId }) => tabId)
  if (typeof before !== 'string' || before === owner || !waiting.length) return
  takeOverTabs(waiting, before)
  setPos({ parkedCharges: parkedCharges.map(charge => ({ ...charge, ...tabNames(charge) })) })
  if (parkedCharges.length) notify(`${waitForPix(parkedCharges.length)}. Acompanhe no canto.`, 'warning', 9000)
}

/** A sale as its tab is called now, among the others of whoever has it. */
function tabNames({ tabId, tabNumber, tabLabel }: Pick<ParkedCharge, 'tabId' | 'tabNumber' | 'tabLabel'>) {
  const tab = pos().tabs.find(({ id }) => id === tabId)
  return { tabNumber: tab?.number ?? tabNumber, tabLabel: tab?.label ?? tabLabel }
}

/** Keeps every payment that is not a stored sale yet beyond the life of the page, and beyond the shift of who began it. */
export function keepChargesStored(): void {
  usePos.subscribe((now, before) => {
    if (!now.operator) return
    const changed = now.operator !== before.operator || now.companyScope !== before.companyScope
    if (changed && (!before.operator || saleTabsKey() !== owner)) return openStoredPayments()
    if (now.parkedCharges !== before.parkedCharges) store(kept, now.parkedCharges.map(keptParked))
    if (chargeOf(now) !== chargeOf(before) || now.paymentRows !== before.paymentRows)
      store(openPaymentKey(kept), openPayment())
  })
}

/** Everything is paid, only the sale could not be stored. What a provider collected, it is asked about again. */
function paidCharge(payments: readonly PaymentRow[]): PendingCharge | null {
  const index = payments.findLastIndex(row => isConfirmed(row) && row.methodKind === 'pix')
  if (index < 0 || !payments.every(isSettled)) return null
  const { provider, manualOverride, externalPaymentId } = payments[index]!
  const paymentId = textOf(externalPaymentId).replace(confirmedByHand, '')
  const byProvider = provider !== 'manual' && (!manualOverride || paymentId !== externalPaymentId)
  return {
    type: byProvider ? 'pix' : 'pix-manual',
    provider,
    manualOverride,
    index,
    payments: [...payments],
    startedAt: Date.now(),
    approved: true,
    paymentId,
    stepNumber: index + 1,
    stepTotal: payments.length,
    confirmedBefore: 0,
    remainingAfter: 0,
  }
}

/** A PIX that was all that the sale still needed. */
function backgroundCharge({ payments, charge: left, tablePartial }: OpenPayment): PendingCharge | null {
  const charge = left ?? paidCharge(payments)
  if (!charge || !['pix', 'pix-manual'].includes(charge.type) || tablePartial || charge.creditTerms529) return null
  return payments.every((row, index) => index === charge.index || isSettled(row)) ? charge : null
}

/**
 * Such a PIX goes on in the background, where it is finished as the same sale. With other parts left to pay, or the guests
 * of a table still there, the payment opens again as it was.
 */
function restorePayment(open: OpenPayment): void {
  const charge = backgroundCharge(open)
  if (charge) finishInBackground({ ...open, charge })
  else if (bringSaleBack(open)) continuePayment(open)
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
    ...tabNames(context),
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
