/*
 * Corrects or cancels a part payment on a table that is still open. A reason and an authorising
 * PIN come first, then, for a cancellation, the card reversal at the terminal, and last a single
 * durable step that changes the payment, the table and the audit log together. The slow terminal
 * call stays outside that step, which is why the payment is read once before it and again inside.
 * Changed data is announced only after the step is done.
 */
import { idOf, numberOf, textOf } from '../../../common/fields'
import { currency, roundCurrency, toCents } from '../../../common/money'
import { isConfirmedOutside } from '../../../common/selling/confirmed-payment'
import type { ToGiveBack } from '../../../common/selling/money-back'
import { authorizeOwnerAdminPin } from '../../access/authorize'
import type { UserRow } from '../../access/operators/pin-hash'
import { syncLocalDataInBackground } from '../../changes/schedule'
import { durably } from '../../database/durable'
import { restaurantTables, tablePartialPayments } from '../../database/schema/service'
import { statement } from '../../database/statements'
import { updateRow } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { bumpDataRevision } from '../../frame/data-revision'
import { messageOf } from '../../frame/failure'
import { state } from '../../frame/state'
import type { PaymentMethod } from '../../payments/methods'
import { reverseCardPaymentsOfSale } from '../../payments/tef/reverse'
import { companyAtTerminal } from '../../payments/tef/transactions'
import { tablePartialSummaryR8 } from '../account'
import { balanceOf, noteBeside, unlinked } from '../rows'
import type { TablePartial, TablePartialSummary } from '../types'
import { cancelPartial, correctPartialSale, givingPartsBack } from './partial-sale'

export type PartialCorrection = {
  tableId: number
  partialId: number
  mode: 'edit' | 'cancel'
  /**
   * Amount, payer and notes matter only for an edit; a cancellation ignores them.
   */
  amount?: number
  payerName?: string
  notes?: string
  reason: string
  adminPin: string
}

type Answer = Partial<ToGiveBack> & {
  ok: true
  mode: PartialCorrection['mode']
  summary: TablePartialSummary
  authorizedBy: { id: number; name: string }
}

/**
 * Cut to 220 characters first and then measured: fewer than three are refused with the message
 * that the caller supplies.
 */
export const reasonOf = (reason: unknown, missing: string): string => {
  const text = textOf(reason).slice(0, 220)
  if (text.length < 3) throw new Error(missing)
  return text
}

const over = 'Este parcial não está mais ativo ou a comanda já foi finalizada.'

/** A guest's part was written down wrongly, or goes back to them: first by the card terminal that took it. */
export async function correctPartial(asked: PartialCorrection): Promise<Answer> {
  const [tableId, partialId] = [idOf(asked?.tableId), idOf(asked?.partialId)]
  if (!tableId || !partialId) throw new Error('Pagamento parcial inválido.')
  // Anything other than "cancel", in whatever case, is handled as an edit.
  const cancels = textOf(asked.mode).toLowerCase() === 'cancel'
  const reason = reasonOf(asked.reason, 'Informe o motivo da correção para a auditoria.')
  // Asked for before the payment is read or a card is touched. The user it returns is the one
  // named in the table's note, the audit entry and the answer.
  const by = authorizeOwnerAdminPin(asked.adminPin, `${cancels ? 'cancelar' : 'alterar'} o pagamento parcial`)
  // A function and not a value, because the row has to be looked up again after the terminal has
  // answered.
  const read = () =>
    statement<TablePartial>(
      state.db,
      `SELECT * FROM table_partial_payments WHERE id = ? AND table_id = ? AND ${unlinked}`,
    ).get(partialId, tableId)
  const known = read()
  if (!known) throw new Error(over)
  // An edit does not reach the terminal. If the reversal fails it throws here, before anything has
  // been written.
  const atTerminal = cancels && (await reverseCards(known))
  const back = durably(state.db, () => {
    const partial = read()
    // While the terminal was working the payment may have been closed elsewhere. If the card was
    // already given back by then, the message has to say so, because that cannot be undone by
    // leaving the rows alone.
    if (!partial) throw new Error(atTerminal ? `O cartão já foi estornado. ${over}` : over)
    const stamp = now()
    const given = cancels
      ? givingPartsBack([partial], { approver: by, stamp }, () => cancelPartial(partial, `Cancelado: ${reason}`, stamp))
      : undefined
    if (!cancels) edit(partial, asked, stamp)
    // Comes after the edit or cancellation because it reads the balance again and stores what
    // remains as the table's total.
    noteOnTable(tableId, `Parcial ${cancels ? 'cancelado' : 'corrigido'} por ${by.name}: ${reason}`, stamp)
    record(partial, cancels ? null : asked, reason, by)
    return given
  })
  bumpDataRevision(cancels ? 'table-partial-cancelled' : 'table-partial-edited')
  syncLocalDataInBackground()
  // For an edit there is nothing to give back, and spreading undefined adds no fields.
  return {
    ...{ ok: true, mode: cancels ? 'cancel' : 'edit', summary: tablePartialSummaryR8(tableId) },
    authorizedBy: { id: by.id, name: by.name },
    ...back,
  }
}

/** Whether the terminal gave anything back. */
export async function reverseCards({ partial_sale_id }: TablePartial): Promise<boolean> {
  // A part without a sale of its own has no card payment to look up, so the terminal is left
  // alone.
  if (!partial_sale_id) return false
  // Taken before the wait and called after it, whether the reversal worked or failed. If it
  // throws, its error takes the place of the result or of the earlier error.
  const assertCompany = companyAtTerminal()
  try {
    return (await reverseCardPaymentsOfSale(partial_sale_id)).length > 0
  } catch (error) {
    // The closing full stop is removed because the sentence below adds its own.
    const message = textOf(messageOf(error)).replace(/\.$/, '')
    throw new Error(`O parcial não foi cancelado porque o TEF precisa ser estornado primeiro: ${message}.`)
  } finally {
    assertCompany()
  }
}

/** The method stays: who paid in another way gets this part back and pays anew. */
function edit(partial: TablePartial, asked: PartialCorrection, stamp: string): void {
  // Negative input is lifted to zero and then refused with it, as is anything that rounds to 0.00.
  const amount = Math.max(0, roundCurrency(numberOf(asked.amount)))
  if (!amount) throw new Error('Informe um valor parcial maior que zero.')
  // Compared in cents, so fractions below a cent do not count as a change. A payment confirmed
  // outside the till keeps its amount, but payer and notes can still be corrected.
  if (toCents(amount) !== toCents(partial.amount) && isConfirmedOutside(partial))
    throw new Error(
      `${currency(partial.amount)} por ${partial.method_name} foram confirmados fora do caixa. Cancele o parcial e receba de novo.`,
    )
  // The part's own amount is already taken off the balance, so it is added back. With 34.30
  // remaining and a part of 100.00, up to 134.30 is available.
  const available = roundCurrency(balanceOf(partial.table_id).remaining + partial.amount)
  // Two cents of tolerance: against 134.30, 134.32 passes and 134.33 is refused.
  if (toCents(amount) > toCents(available) + 2)
    throw new Error(`O valor corrigido não pode ultrapassar o saldo disponível (${currency(available)}).`)
  const payer_name = textOf(asked.payerName).slice(0, 80)
  // The amount received is set equal to the new amount and the change to zero, so the three stay
  // consistent.
  updateRow(state.db, tablePartialPayments, partial.id, {
    ...{ amount, received_amount: amount, change_amount: 0, status: 'active', updated_at: stamp },
    ...{ payer_name, notes: textOf(asked.notes).slice(0, 180) },
  })
  const method = statement<PaymentMethod>(state.db, 'SELECT * FROM payment_methods WHERE id = ?').get(
    partial.payment_method_id,
  )
  // The sale behind the part gets the same amount, payer and time stamp, so that the two records
  // do not drift apart.
  correctPartialSale(partial.partial_sale_id, { amount, payer_name, method }, stamp)
}

function noteOnTable(tableId: number, note: string, stamp: string): void {
  const table = balanceOf(tableId)
  updateRow(state.db, restaurantTables, tableId, {
    ...{ status: 'occupied', total: table.remaining, notes: noteBeside(table, note), updated_at: stamp },
  })
}

/**
 * The earlier values come from the row as read before the change. A missing second argument marks
 * a cancellation: it picks the event's name and leaves the "after" side null.
 */
function record(partial: TablePartial, after: PartialCorrection | null, reason: string, by: UserRow): void {
  const { amount, payer_name, notes, method_name, method_code } = partial
  audit(by.id, `table.partial_payment.${after ? 'edited' : 'cancelled'}`, {
    ...{ tableId: partial.table_id, partialId: partial.id, reason },
    before: { amount, payerName: payer_name, notes, method: method_name || method_code },
    after: after && { amount: after.amount, payerName: after.payerName, notes: after.notes },
    ...{ authorizedById: by.id, authorizedByName: by.name },
  })
}
