/*
 * Turns a table's stored account into the bill that the till prints. One summary supplies the
 * lines, the parts already paid and the sums, so all figures on the paper come from the same
 * reading. Lines and payments are mapped to the shape of the bill, printed, and after success the
 * table is marked as having its bill.
 */
import { textOf } from '../../../common/fields'
import { currency } from '../../../common/money'
import { lineTotal } from '../../../common/pricing/totals'
import { dishName } from '../../../common/selling/kitchen'
import { productById } from '../../catalog/product-rows'
import { formatBusinessDateTime, now } from '../../frame/clock'
import { tablePartialSummaryR8 } from '../account'
import type { PaidTabLine, TablePartialSummary } from '../types'
import { billOf } from './note-bill'
import { type ConferenceItem, pairs, timeOf } from './page'
import { operatorAtTill, type Printed, printConference } from './print'

/** A table's bill as it is stored, with what its guests have paid of it. */
export async function printTableConference({ tableId }: { tableId: number }): Promise<Printed & { table: string }> {
  const { table, items: lines, rows, subtotal, paid, remaining } = tablePartialSummaryR8(tableId)
  // Lines without a positive quantity are left off the paper, and a table with nothing else counts
  // as empty.
  const items = lines.filter(({ quantity }) => quantity > 0).map(itemOf)
  if (!items.length)
    throw new Error('Esta mesa/comanda ainda não possui produtos para imprimir. Salve os itens e tente novamente.')
  const label = table.name || table.code || String(table.id)
  const customer = textOf(table.customer_name)
  const opened = formatBusinessDateTime(table.opened_at)
  // Has to be taken before the wait for the printer, so that the revision noted is the one that
  // was printed.
  const noteBill = billOf(table)
  // The payments are printed in the opposite order to the summary's. Reversing the mapped copy
  // leaves the summary's own array untouched.
  const printed = await printConference({
    reference: label,
    notice: 'MESA / COMANDA • NÃO É DOCUMENTO FISCAL',
    meta: pairs(
      customer !== '' && ['Cliente', customer],
      opened !== '' && ['Aberta em', opened],
      ['Impresso em', formatBusinessDateTime(now())],
      ['Operador', operatorAtTill()],
    ),
    title: 'ITENS DA COMANDA',
    items,
    partials: rows.map(partialOf).reverse(),
    totals: pairs(['Subtotal', currency(subtotal)], paid > 0 && ['Já pago', `- ${currency(paid)}`]),
    grand: ['A CONFERIR', currency(remaining)],
  })
  // Reached only when the print did not throw, so a failed print leaves no note.
  noteBill()
  return { ...printed, table: label }
}

/**
 * A stored total of zero counts as not filled in and is worked out again from price and quantity.
 * The payment detail stays empty for an unpaid line, which keeps it off the paper.
 */
const itemOf = (line: PaidTabLine): ConferenceItem => ({
  name: dishName(line.name || 'Item', line, productById(line.product_id ?? 0)),
  quantity: line.quantity,
  unitPrice: line.unit_price,
  total: line.total || lineTotal(line.unit_price, line.quantity),
  time: line.created_at,
  paymentDetail: line.paid_amount > 0 ? paidOf(line) : '',
})

/**
 * Less than a cent left counts as paid, so a rounding remainder does not make a settled line look
 * open. With 100.00 paid of 129.80 it reads "PAGO PARCIAL R$ 100,00 • FALTA R$ 29,80".
 */
const paidOf = ({ paid_amount, remaining_amount }: PaidTabLine) =>
  `${remaining_amount <= 0.009 ? 'PAGO' : 'PAGO PARCIAL'} ${currency(paid_amount)} • FALTA ${currency(remaining_amount)}`

/**
 * Gives for example "Cartão de crédito • 20:10 • por Juliana"; without a known operator the last
 * piece is dropped along with its dot.
 */
const partialOf = (partial: TablePartialSummary['rows'][number]) => {
  const method = textOf(partial.method_name) || textOf(partial.method_code) || 'Pagamento'
  const operator = textOf(partial.operator_name)
  return {
    payer: textOf(partial.payer_name) || 'Pagador não informado',
    detail: `${method} • ${timeOf(partial.created_at)}${operator && ` • por ${operator}`}`,
    amount: partial.amount,
  }
}
