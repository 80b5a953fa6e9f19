/*
 * Defines the columns of the sales sheets: one table each for sales, their items and their
 * payments. A column has a title, a width and a function that reads its cell from a row; stored
 * makes those that show a field as it is, the others fill a gap or work a value out. Amounts are
 * stored with the surcharge in them, so the sales and item tables split it off and show it beside
 * the goods.
 */
import { type Fields, positive } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import { agreedSurchargePercent } from '../../../common/pricing/totals'
import type { saleItems, salePayments } from '../../database/schema/sales'
import type { RowOf } from '../../database/schema/table'
import type { SheetCell, SheetColumn } from '../../frame/workbook-table'
import type { SaleRow } from '../../sale/store/store-sale'

/**
 * The column name is checked against the row's type, so a renamed field fails to compile.
 */
const stored = <Row extends Fields>(title: string, width: number, column: keyof Row & string): SheetColumn<Row> => ({
  title,
  width,
  // The cast is needed because a row's field may have any type; only name columns here whose
  // values a cell can hold.
  cell: row => row[column] as SheetCell,
})

/**
 * Date and time fall back on created_at, whose first ten characters are the day and whose
 * characters 11 to 18 are the time. The subtotal leaves out the surcharge: 110 stored with a
 * surcharge of 10 shows 100.
 */
export const saleColumns: readonly SheetColumn<SaleRow>[] = [
  stored('Codigo', 9, 'id'),
  stored('Venda', 24, 'number'),
  { title: 'Data', width: 12, cell: sale => sale.business_date || sale.created_at.slice(0, 10) },
  { title: 'Hora', width: 10, cell: sale => sale.business_time || sale.created_at.slice(11, 19) },
  stored('Cliente', 32, 'customer_name'),
  stored('CPF CNPJ', 18, 'customer_document'),
  stored('Telefone', 16, 'customer_phone'),
  stored('Operador', 20, 'operator_name'),
  stored('Caixa', 8, 'cash_session_id'),
  { title: 'Subtotal', width: 12, cell: sale => roundCurrency(positive(sale.subtotal - sale.surcharge_amount)) },
  {
    title: 'Modo do acrescimo',
    width: 18,
    // Whatever is not 'fixed' reads as a percentage, an empty mode too.
    cell: ({ surcharge_mode }) => (surcharge_mode === 'fixed' ? 'Valor fixo' : 'Percentual'),
  },
  stored('Valor configurado do acrescimo', 18, 'surcharge_value'),
  { title: 'Acrescimo %', width: 12, cell: agreedSurchargePercent },
  stored('Acrescimo', 12, 'surcharge_amount'),
  stored('Desconto', 12, 'discount'),
  stored('Total', 12, 'total'),
  stored('Pagamento', 18, 'payment_method'),
  stored('Status pagamento', 16, 'payment_status'),
  stored('Status', 16, 'status'),
  { title: 'Origem', width: 12, cell: sale => sale.sale_origin || 'windows' },
  { title: 'Canal venda', width: 12, cell: sale => sale.sale_channel || 'pos' },
  { title: 'Documento fiscal', width: 16, cell: sale => sale.requested_document_type || 'non_fiscal' },
]

/** An item with what its sale says about it. */
export type ExportedItem = RowOf<typeof saleItems> & { number: string; surcharge_percent: number }

/** A surcharge lies on every line; the sheet shows each without it, too. */
const withoutSurcharge = ({ total, surcharge_percent }: ExportedItem) =>
  roundCurrency(total / (1 + positive(surcharge_percent) / 100))

/**
 * Worked out from the line's total, so that price times quantity leads back to it. A total of 110
 * with 10 percent surcharge is 100 without it, and a quantity of 2 gives 50.
 */
function unitPrice(item: ExportedItem): number {
  const { quantity, unit_price, surcharge_percent } = item
  // A quantity of 0 cannot be divided by, so the stored unit price is used, freed of the surcharge
  // in the same way.
  const price = quantity ? withoutSurcharge(item) / quantity : unit_price / (1 + positive(surcharge_percent) / 100)
  // Eight decimals, because a price rounded to cents would lose the total: 10 for 3 pieces gives
  // 3.33333333, while 3.33 times 3 is only 9.99.
  return Number(price.toFixed(8))
}

/**
 * For each line, "Total" and "Acrescimo rateado" add up to "Total cobrado". The share is the
 * difference from the rounded total and not a rounded percentage of its own, so no cent gets lost:
 * 110 at 10 percent splits into 100 and 10.
 */
export const itemColumns: readonly SheetColumn<ExportedItem>[] = [
  stored('Venda', 24, 'number'),
  stored('Codigo produto', 14, 'product_id'),
  stored('Produto', 36, 'description'),
  stored('Quantidade', 12, 'quantity'),
  { title: 'Unidade', width: 10, cell: ({ unit }) => unit || 'UN' },
  { title: 'Valor unitario', width: 14, cell: unitPrice },
  { title: 'Total', width: 12, cell: withoutSurcharge },
  { title: 'Acrescimo rateado', width: 16, cell: item => roundCurrency(item.total - withoutSurcharge(item)) },
  stored('Total cobrado', 14, 'total'),
  stored('Aliquota imposto', 14, 'tax_rate'),
  stored('Imposto', 12, 'tax_amount'),
]

/** A payment with its card, as the terminal named it. */
export type ExportedPayment = RowOf<typeof salePayments> & {
  /**
   * Comes from the sale, and ties the payment to its row in the sales table.
   */
  number: string
  /**
   * This and the three fields below may be null, as a payment need not have card data.
   */
  nsu: string | null
  authorization_code: string | null
  card_brand: string | null
  card_last4: string | null
}

/**
 * A payment without a number of installments counts as one. Card fields are shown as stored, with
 * no text put in for null.
 */
export const paymentColumns: readonly SheetColumn<ExportedPayment>[] = [
  stored('Venda', 24, 'number'),
  stored('Codigo', 16, 'method_code'),
  stored('Pagamento', 24, 'method_name'),
  stored('Valor', 12, 'amount'),
  stored('Recebido', 12, 'received_amount'),
  stored('Troco', 12, 'change_amount'),
  { title: 'Parcelas', width: 10, cell: ({ installments }) => installments || 1 },
  stored('Provedor', 16, 'provider'),
  stored('NSU', 14, 'nsu'),
  stored('Autorizacao', 14, 'authorization_code'),
  stored('Bandeira', 12, 'card_brand'),
  stored('Final cartao', 12, 'card_last4'),
  stored('Status', 12, 'status'),
]
