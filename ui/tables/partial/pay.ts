/*
 * Takes a guest's part from an empty form to booked money. Opening saves the table's order and
 * loads its balance; submitting turns the form into a part and a payment row and starts the
 * charge. Booking is reached through the tablePartials object, so fillTablePartials has to run
 * before any part is charged. A confirmed row in the till's state marks money that is in but not
 * booked, and from then on the amount and method are frozen and limits no longer apply. Opening
 * and submitting each claim the till with begin and release it with end.
 */
import { positive, textOf } from '../../../common/fields'
import { currency, roundCurrency, toCents } from '../../../common/money'
import { hasPermission } from '../../../common/people/roles'
import { paymentMethodForRow } from '../../checkout/charge/methods'
import { startCharge } from '../../checkout/charge/start'
import { tablePartials } from '../../checkout/charge/table-partials'
import { loadCheckoutParties } from '../../checkout/sale/parties'
import { activeMethods } from '../../checkout/sale/payment/methods'
import { askAccountPrintChoice } from '../../checkout/sale/print-choice'
import { clearedCheckout, closeCheckout } from '../../checkout/sale/receiving'
import { isConfirmed, isCustomerCredit } from '../../pos/figures'
import { rowFor } from '../../pos/payments/allocation'
import { begin, end } from '../../pos/payments/paying'
import { pos, setPos } from '../../pos/state'
import type { PaymentRow, PosPaymentMethod, TablePartial } from '../../pos/types'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'
import { firePageEvent } from '../../shell/page-events'
import { keepAccount, loadTablePartialSummary } from '../till/account'
import { printTableConference } from '../till/conference'
import { saveTableTab } from '../till/save'
import { changeForm, partial, setPartial, type TablePartialForm } from './state'

/* One of a table's guests pays a part; the bill stays open with the rest. */

const newRequestId = (tableId: string) =>
  `table-partial-request-${tableId}-${Date.now()}-${Math.random().toString(36).slice(2, 9)}`

/** Store credit is agreed on with the final sale alone. */
export const partialMethods = (): PosPaymentMethod[] => activeMethods().filter(({ kind }) => kind !== 'credit')

const roundedUp = (amount: unknown) => roundCurrency(positive(amount))

const remainingOf = (): number => roundedUp(pos().tablePartialSummary?.remaining)

const unknownBalance = 'Não foi possível conferir o saldo desta mesa.'

const mayNotReceive = 'Seu operador não tem permissão para receber pagamentos parciais de mesas.'

/** Asked before the guest pays: afterwards the money could only go back. */
const mayReceive = (): boolean => hasPermission(pos().operator, 'table_partial_payment')

export async function openTablePartialPayment(): Promise<void> {
  // Whether a checkout was open is read here, before this function opens one itself. It is
  // remembered with the form and decides later what closing leads back to.
  const { draft, tableChecking, checkoutOpen } = pos()
  // It may be asked for again while somebody types in it.
  if (tableChecking || partial().form) return
  if (!draft.tableId) return notify('Pagamento parcial está disponível somente para mesa/comanda.', 'warning')
  if (!mayReceive()) return notify(mayNotReceive, 'warning')
  // Nothing comes back from begin when the till cannot be claimed, and the request is then dropped
  // without a message.
  const work = begin('opening')
  if (!work) return
  // Blocks a second opening during the waits below, when there is no form yet that could block it.
  setPos({ tableChecking: true })
  try {
    // The order is saved before its balance is loaded, so that the balance is that of the saved
    // order. If saving does not succeed, the opening ends here.
    if (!(await saveTableTab())) return
    loadCheckoutParties()
    const summary = await loadTablePartialSummary()
    // Stops only when it is known that no cash session is open; while that is still unknown, the
    // opening goes on.
    if (pos().cashKnown && !pos().cashSession)
      throw new Error('Abra o caixa antes de receber pagamento parcial da mesa.')
    // Two cents or less count as paid: 0.02 open stops here, 0.03 opens the form.
    if (toCents(summary.remaining) <= 2)
      return notify(
        pos().draft.cart.length
          ? 'Esta comanda já está totalmente paga. Finalize para liberá-la.'
          : 'Mesa sem itens. Não há cobrança a iniciar.',
        'warning',
      )
    // Zero stands for "not entered yet"; reading the form refuses a zero amount and a method that
    // is not found.
    const form = { amount: 0, methodId: 0, receivedAmount: 0, payerName: '', notes: '' }
    // The request id is made once for the form, not for each attempt. It is sent as the payment's
    // id when the row has none, so repeating the same part carries the same id.
    setPartial({ form: { ...form, requestId: newRequestId(draft.tableId) }, overCheckout: checkoutOpen })
    setPos({ checkoutOpen: true, checkoutStep: 'payment', expressCheckout: false })
  } catch (failure) {
    notify(errorMessage(failure, unknownBalance), 'error')
  } finally {
    // Runs after the early returns above as well, so the till does not stay claimed.
    end(work)
    setPos({ tableChecking: false })
  }
}

/** The money has come in, but is not booked yet: nothing of the form changes any more. */
export const receivedRow = (rows: readonly PaymentRow[] = pos().paymentRows): PaymentRow | undefined =>
  rows.find(row => isConfirmed(row) && !isCustomerCredit(row))

export function closeTablePartial(): void {
  // A form that was laid over an open checkout goes alone and leaves that checkout standing.
  // Otherwise, or once money has come in, the checkout's own closing takes over.
  const { overCheckout } = partial()
  if (overCheckout && !receivedRow()) setPartial({ form: null })
  else closeCheckout()
}

/** What is wrong with the form; else the part and its row. */
function readForm(form: TablePartialForm): { part: TablePartial; row: PaymentRow } {
  const { draft } = pos()
  if (!draft.tableId) throw new Error('Abra uma mesa antes de receber pagamento parcial.')
  // The form may have been opened for somebody else.
  if (!receivedRow() && !mayReceive()) throw new Error(mayNotReceive)
  const amount = roundedUp(form.amount)
  // The limit has a tolerance of two cents: with 33.33 open, 33.35 passes and 33.36 is refused.
  const remaining = remainingOf()
  // Looked up among the methods offered now, so one that was switched off since it was chosen
  // counts as not selected.
  const method = partialMethods().find(({ id }) => id === form.methodId)
  if (!amount) throw new Error('Informe o valor que será pago agora.')
  // What has come in may be booked already, though nobody here heard of it.
  if (!receivedRow() && toCents(amount) > toCents(remaining) + 2)
    throw new Error(`O parcial não pode passar do restante da comanda (${currency(remaining)}).`)
  if (!method) throw new Error('Selecione a forma de pagamento.')
  const isCash = method.kind === 'cash'
  if (isCash && toCents(form.receivedAmount) < toCents(amount))
    throw new Error('No dinheiro, o valor recebido precisa ser igual ou maior que o parcial.')
  // Only cash can be handed over in excess: a part of 30 paid with 50 keeps 50 as received. For
  // the other methods both figures are the same, so there is no change.
  const receivedAmount = isCash ? roundCurrency(form.receivedAmount) : amount
  return {
    part: { ...form, tableId: draft.tableId, amount, receivedAmount },
    row: { ...rowFor(method, amount), receivedAmount },
  }
}

export async function submitTablePartialPayment(): Promise<void> {
  const { form } = partial()
  // Without a form nothing is claimed, and a second press while the first is at work ends on the
  // next line.
  const work = form && begin('working')
  if (!work) return
  try {
    const { part, row } = readForm(form)
    const printAfterSale = await askAccountPrintChoice()
    // Null means the question was left without an answer, and nothing is charged. False is an
    // answer, so the comparison has to be with null.
    if (printAfterSale === null) return
    // Money that is already in is passed on with its own row, not a new one, so submitting again
    // after a failed booking goes on with the payment the guest has made.
    await startCharge([receivedRow() ?? row], null, { tablePartial: { ...part, printAfterSale } })
  } catch (failure) {
    notify(errorMessage(failure, 'Não foi possível cobrar o parcial.'), 'error')
  } finally {
    end(work)
  }
}

/** Books a part whose money has come in. */
async function payTablePartial(part: TablePartial, row: PaymentRow): Promise<void> {
  // The method on the row that was charged comes first; the id kept with the part is the fallback.
  const method = paymentMethodForRow(row) ?? partialMethods().find(({ id }) => id === part.methodId)
  if (!method) throw new Error('Forma de pagamento do parcial não encontrada.')
  const amount = part.amount || row.amount
  const { tableName } = pos().draft
  // The part's own table comes before the one now on the screen, which may have changed since the
  // charge began.
  const tableId = Number(part.tableId || pos().draft.tableId)
  const { summary } = await rendererApi
    .invoke('delivery:table:partial-pay', {
      tableId,
      amount,
      methodId: method.id,
      receivedAmount: method.kind === 'cash' ? part.receivedAmount || row.receivedAmount || amount : amount,
      payerName: textOf(part.payerName),
      notes: textOf(part.notes),
      externalPaymentId: row.externalPaymentId || part.requestId,
      provider: row.provider || textOf(method.provider) || 'manual',
      paymentStatus: row.status,
    })
    .catch(refusal => {
      // Lets the window offer to give the money back. The error is thrown on, so the clearing
      // below does not run and the confirmed row stays.
      setPartial({ refused: true })
      throw refusal
    })
  keepAccount(summary)
  // Cleared only after the booking has succeeded, because until then the row is the till's record
  // of the money taken.
  setPos({ ...clearedCheckout, checkoutStep: 'payment', source: null })
  firePageEvent('quorvo:tables-changed', { source: 'till' })
  notify(
    `Recebido ${currency(amount)}. A ${tableName || 'comanda'} continua aberta com ${currency(summary.remaining)} restantes.`,
    'success',
    6000,
  )
  // Not awaited: the part is booked by now, so a printer that fails costs a warning and does not
  // make the payment look failed.
  if (part.printAfterSale)
    printTableConference(tableId, 'Comprovante atualizado da mesa enviado para impressão.').catch(failure =>
      notify(errorMessage(failure, 'O parcial foi recebido; a impressora não respondeu.'), 'warning'),
    )
}

/** What could not be booked goes back to the guest, if whoever answers for the shop says so. */
export async function giveBackPart({ pin }: { pin: string }): Promise<void> {
  const total = receivedRow()?.amount
  // A refused PIN throws here, before the checkout is cleared, so the form and the received money
  // stay as they were.
  await rendererApi.invoke('pos:clear-sale-authorize', { pin, itemCount: 0, total })
  setPos({ ...clearedCheckout, checkoutStep: 'payment', source: null })
  // Others have changed the bill meanwhile.
  firePageEvent('quorvo:tables-changed', { source: 'part' })
}

/** A way of paying, by its key or a press; cash begins with the exact amount. */
export function choosePartialMethod(method: PosPaymentMethod): void {
  const { form } = partial()
  // The method may come from a shortcut as well as from the list, so store credit is turned away
  // here too.
  if (!form || receivedRow() || method.kind === 'credit') return
  // With a part of 30 and nothing counted, received becomes 30; if 50 was already entered, it
  // stays 50.
  changeForm({ methodId: method.id, receivedAmount: Math.max(form.receivedAmount, form.amount) })
}

/** What the guest pays; cash that was counted already stays. */
export function changePartialAmount(amount: number): void {
  const { form } = partial()
  if (!form || receivedRow()) return
  // More received than due means that the cash was counted. With 50 for a part of 30, changing the
  // part to 20 keeps 50 and changing it to 60 raises it to 60. With 30 for 30, received simply
  // follows the new amount.
  const counted = toCents(form.receivedAmount) > toCents(form.amount)
  changeForm({ amount, receivedAmount: counted ? Math.max(amount, form.receivedAmount) : amount })
}

export function fillTablePartials(): void {
  // Fills the existing object instead of replacing it, so modules that imported it earlier see
  // these functions.
  Object.assign(tablePartials, {
    pay: payTablePartial,
    // The form does not hold the table, which belongs to the order, so the id is dropped here and
    // put back by the form function below. The empty texts are defaults that the part's own values
    // override.
    openForm({ tableId: _, ...part }) {
      setPartial({ form: { payerName: '', notes: '', ...part } })
      if (!pos().tablePartialSummary)
        loadTablePartialSummary().catch(failure => notify(errorMessage(failure, unknownBalance), 'error'))
    },
    form: () => {
      const { form } = partial()
      return form && { ...form, tableId: pos().draft.tableId }
    },
    choose: method => {
      // False tells the caller that no part is being paid and the choice was not taken. With a
      // form open the answer is true even if the choice changes nothing, so it does not fall
      // through to the whole bill.
      if (!partial().form) return false
      choosePartialMethod(method)
      return true
    },
  } satisfies typeof tablePartials)
}
