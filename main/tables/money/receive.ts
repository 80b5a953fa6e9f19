import { idOf, numberOf, textOf } from '../../../common/fields'
import { currency, roundCurrency, soundAmount, toCents } from '../../../common/money'
import { asPaymentKind, type PaymentKind } from '../../../common/selling/payment-kinds'
import { getCurrentOpenCashSession } from '../../cash/sessions'
import { syncLocalDataInBackground } from '../../changes/schedule'
import { durably } from '../../database/durable'
import { restaurantTables, tablePartialPayments } from '../../database/schema/service'
import { statement } from '../../database/statements'
import { insertRow, updateRow } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { bumpDataRevision } from '../../frame/data-revision'
import { state } from '../../frame/state'
import { activePaymentMethod, type PaymentMethod } from '../../payments/methods'
import { assertUnusedCharges, linkCardTerminal } from '../../sale/store/payment-rows'
import { tablePartialSummaryR8 } from '../account'
import { balanceOf, noteBeside } from '../rows'
import type { TablePartial, TablePartialSummary } from '../types'
import { type Received, storePartialSale } from './partial-sale'

export type PartialPayment = {
  tableId: number
  amount: number
  methodId: number
  /** Cash that was handed over. */
  receivedAmount?: number
  payerName?: string
  notes?: string
  /** The provider's own id of the payment; without one the id of the request, so that it counts once either way. */
  externalPaymentId?: string
  provider?: string
  paymentStatus?: string
}

type Answer = { ok: true; id: number; duplicate: boolean; summary: TablePartialSummary }

/** One of the guests pays a part of the bill. */
export function receivePartial(asked: PartialPayment): Answer {
  const tableId = idOf(asked?.tableId)
  if (!tableId) throw new Error('Mesa inválida.')
  const session = getCurrentOpenCashSession()
  if (!session) throw new Error('Abra o caixa antes de receber pagamento parcial da mesa.')
  const amount = soundAmount(Math.max(0, roundCurrency(numberOf(asked.amount))))
  if (!amount) throw new Error('Informe o valor parcial.')
  const method = methodFor(asked)
  const externalId = textOf(asked.externalPaymentId)
  if (needsConfirmation[asPaymentKind(method.kind)] && !externalId)
    throw new Error('Confirme o recebimento desta forma de pagamento antes de abater a comanda.')
  const answer = (id: number, duplicate: boolean): Answer => ({
    ...{ ok: true, id, duplicate, summary: tablePartialSummaryR8(tableId) },
  })
  const known = alreadyPaid(externalId, tableId)
  if (known) return answer(known, true)

  const isCash = method.kind === 'cash'
  const handed = soundAmount(isCash ? Math.max(amount, roundCurrency(numberOf(asked.receivedAmount))) : amount)
  const received: Received = {
    ...{ tableId, sessionId: session.id, method, amount, externalId, operator: state.currentOperator! },
    ...{ received_amount: handed, change_amount: roundCurrency(handed - amount) },
    payer_name: textOf(asked.payerName).slice(0, 80),
    provider: textOf(asked.provider) || textOf(method.provider) || 'manual',
  }
  const { id, duplicate } = durably(state.db, () => {
    const meanwhile = alreadyPaid(externalId, tableId)
    return meanwhile
      ? { id: meanwhile, duplicate: true }
      : { id: store(received, textOf(asked.notes).slice(0, 180)), duplicate: false }
  })
  if (!duplicate) {
    bumpDataRevision('table-partial-payment')
    syncLocalDataInBackground()
  }
  return answer(id, duplicate)
}

/** Money that comes in outside the drawer: somebody, or a provider, has to say so first. */
const needsConfirmation: Record<PaymentKind, boolean> = {
  cash: false,
  pix: true,
  debit_card: true,
  credit_card: true,
  voucher: false,
  credit: false,
  custom: false,
}

function methodFor({ methodId, paymentStatus }: PartialPayment): PaymentMethod {
  const method = activePaymentMethod(methodId, '')
  if (!method) throw new Error('Forma de pagamento inválida ou desativada.')
  if (method.kind === 'credit' || method.code === 'customer_credit')
    throw new Error('Fiado e crédito do cliente só podem ser usados ao fechar a conta da mesa.')
  if ((textOf(paymentStatus).toLowerCase() || 'approved') !== 'approved')
    throw new Error('O pagamento ainda não foi confirmado.')
  return method
}

/** The part that this payment has paid already; 0 where it is new. A payment that paid anything else is refused. */
function alreadyPaid(externalId: string, tableId: number): number {
  if (!externalId) return 0
  const known = statement<Pick<TablePartial, 'id' | 'table_id' | 'status'>>(
    state.db,
    `SELECT id, table_id, status FROM table_partial_payments
     WHERE external_payment_id = ? AND TRIM(COALESCE(external_payment_id, '')) <> ''
     ORDER BY status = 'cancelled', id DESC LIMIT 1`,
  ).get(externalId)
  if (known?.status === 'cancelled')
    throw new Error('Este pagamento pertence a um parcial que foi cancelado. Confira a cobrança e receba novamente.')
  if (known && known.table_id !== tableId) throw new Error('Este pagamento já está vinculado a outra comanda.')
  if (!known) assertUnusedCharges([{ externalId }], '')
  return known?.id ?? 0
}

function store(received: Received, notes: string): number {
  const { db } = state
  const { tableId, amount, method, payer_name, provider, externalId, operator } = received
  const { remaining } = balanceOf(tableId)
  if (toCents(amount) > toCents(remaining) + 2)
    throw new Error(`O parcial não pode ser maior que o restante da mesa (${currency(remaining)}).`)

  const stamp = now()
  const partial_sale_id = storePartialSale(received, stamp)
  linkCardTerminal([{ provider, externalId }], partial_sale_id, stamp)
  const id = insertRow(db, tablePartialPayments, {
    ...{ table_id: tableId, partial_sale_id, payment_method_id: method.id },
    ...{ method_code: method.code, method_name: method.name },
    ...{ amount, received_amount: received.received_amount, change_amount: received.change_amount },
    ...{ payer_name, notes, operator_id: operator.id, operator_name: operator.name || operator.username || 'Operador' },
    ...{ created_at: stamp, updated_at: stamp, external_payment_id: externalId, provider },
  })
  const table = balanceOf(tableId)
  updateRow(db, restaurantTables, tableId, {
    ...{ status: 'occupied', total: table.remaining, updated_at: stamp },
    notes: noteBeside(table, `Parcial recebido: ${currency(amount)}${payer_name && ` • ${payer_name}`}`),
  })
  audit(operator.id, 'table.partial_payment', {
    ...{ tableId, amount, method: method.code, provider },
    ...{ externalPaymentId: externalId, payerName: payer_name, notes },
  })
  return id
}
