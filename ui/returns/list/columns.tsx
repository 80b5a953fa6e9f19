/*
 * Defines the columns of the three lists and the small texts and sums that their cells need. Each
 * column turns one row into a cell and changes nothing, so the tables can draw rows in any order.
 * Cells mostly pair a main value with a quieter second line. Wording shared by several places,
 * such as the party or the due date, comes from `./returns`, while the helpers exported here can
 * serve other views of the same rows.
 */
import { numberOf, textOf } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import type { ListedReturnable } from '../../../main/returns/containers/list'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Tag } from '../../shell/kit/figures/Tag'
import type { Column } from '../../shell/kit/lists/Table'
import { formatDayAndTime } from '../../shell/words/dates'
import { formatQuantity3 } from '../../shell/words/formats'
import { type ApartItem, dueText, goodsText, isCancelled, partyText, type StoredReturn } from './returns'

/**
 * A pending container need not have a sale number; the text then says that it is owed by the
 * customer.
 */
export const saleText = ({ sale_number }: Pick<ListedReturnable, 'sale_number'>): string =>
  textOf(sale_number) ? `Venda ${sale_number}` : 'Pendência do cliente'

/**
 * The deposit still open, not the one first charged: at 2.50 each with 3 of 5 remaining it is
 * 7.50. The result is in currency units, not in cents.
 */
export const depositOf = ({ deposit_unit_amount, quantity_remaining }: ListedReturnable): number =>
  roundCurrency(numberOf(deposit_unit_amount) * numberOf(quantity_remaining))

/**
 * Every mode other than `unpaid` counts as paid in the deposit column.
 */
export const isUnpaid = ({ deposit_mode }: Pick<ListedReturnable, 'deposit_mode'>): boolean => deposit_mode === 'unpaid'

export const containerColumns: Column<ListedReturnable>[] = [
  {
    key: 'container',
    label: 'Vasilhame',
    like: 'Um vasilhame qualquer',
    cell: row => (
      <span className="two">
        <span>{row.return_product_name}</span>
        <small className="quiet">Gerado por {row.source_product_name}</small>
      </span>
    ),
  },
  {
    key: 'customer',
    label: 'Cliente',
    like: 'Um cliente',
    cell: row => (
      <span className="two">
        <span>{row.customer_name}</span>
        <small className="quiet">{saleText(row)}</small>
      </span>
    ),
  },
  {
    key: 'due',
    label: 'Prazo',
    like: '00/00/0000',
    // An unavailable product takes precedence over the date, so such a row shows no deadline even
    // when it is overdue.
    cell: row =>
      row.product_unavailable ? (
        <small className="quiet">Produto excluído</small>
      ) : (
        <span className={row.overdue ? 'loss' : undefined}>{dueText(row)}</span>
      ),
  },
  {
    key: 'deposit',
    label: 'Depósito',
    number: true,
    // The amount follows the remaining quantity, so it shrinks as containers come back.
    cell: row => (
      <span className="two">
        {moneyText(depositOf(row))}
        <small className="quiet">{isUnpaid(row) ? 'a acertar' : 'pago'}</small>
      </span>
    ),
  },
  {
    key: 'left',
    label: 'Saldo',
    number: true,
    like: '00',
    // What is still missing stands over what was expected, as in 3 "de 5".
    cell: row => (
      <span className="two">
        <b>{formatQuantity3(row.quantity_remaining)}</b>
        <small className="quiet">de {formatQuantity3(row.quantity_expected)}</small>
      </span>
    ),
  },
]

export const returnColumns: Column<StoredReturn>[] = [
  {
    key: 'goods',
    label: 'Devolução',
    like: 'Um produto devolvido',
    // A cancelled return stays in the list with its goods dimmed.
    cell: row => (
      <span className="two">
        <span className={isCancelled(row) ? 'quiet' : undefined}>{goodsText(row)}</span>
        <small className="quiet">{row.return_number}</small>
      </span>
    ),
  },
  {
    key: 'party',
    label: 'Cliente',
    like: 'Um cliente',
    // The name of the operator falls back to a general word, so the second line is never blank.
    cell: row => (
      <span className="two">
        <span>{partyText(row)}</span>
        <small className="quiet">{textOf(row.operator_name) || 'Operador'}</small>
      </span>
    ),
  },
  { key: 'when', label: 'Data', like: '00/00, 00:00', cell: row => formatDayAndTime(row.created_at) },
  {
    key: 'state',
    label: 'Destino',
    // A cancelled return shows the tag in place of its destinations, though its quantities may
    // still be above zero.
    cell: row => (isCancelled(row) ? <Tag type="error">Cancelada</Tag> : whereText(row)),
  },
  {
    key: 'value',
    label: 'Devolvido',
    number: true,
    // The amount is dimmed when cancelled but still shown, so a sum over this column by eye must
    // leave those rows out.
    cell: row => <b className={isCancelled(row) ? 'quiet' : undefined}>{paidBack(row)}</b>,
  },
]

/**
 * Pairs each quantity field with its word, in the order shown. `as const` keeps the field names
 * literal, which is what lets `row[column]` be type-checked. When all three are zero, `whereText`
 * says that there was only a settlement.
 */
const places = [
  ['restock_quantity', 'Estoque'],
  ['loss_quantity', 'Perda'],
  ['quarantine_quantity', 'Quarentena'],
] as const

/** "Estoque 2 • Perda 1": only where something went. */
export const whereText = (row: StoredReturn): string =>
  places
    .filter(([column]) => row[column] > 0)
    .map(([column, name]) => `${name} ${formatQuantity3(row[column])}`)
    .join(' • ') || 'Somente acerto'

/**
 * Amounts are stored in cents and `moneyText` is given units: 1250 becomes 12.5. A return without
 * a financial part shows a dash, which differs from a refund of zero.
 */
const paidBack = ({ financial }: StoredReturn): string => (financial ? moneyText(financial.amount_cents / 100) : '—')

/**
 * Every origin except `internal` reads as received from a customer.
 */
export const originText = ({ inventory_origin }: Pick<ApartItem, 'inventory_origin'>): string =>
  inventory_origin === 'internal' ? 'retirado do estoque interno' : 'recebido de cliente'

export const apartColumns: Column<ApartItem>[] = [
  {
    key: 'product',
    label: 'Produto',
    like: 'Um produto separado',
    // The variant is joined on only if there is one, so a plain product has no trailing separator.
    cell: item => (
      <span className="two">
        <span>{[item.product_name, textOf(item.variant_name)].filter(Boolean).join(' • ')}</span>
        <small className="quiet">{originText(item)}</small>
      </span>
    ),
  },
  {
    key: 'return',
    label: 'Devolução',
    like: 'Um cliente',
    // Party, number and date belong to the return, not to the item, hence the way through
    // `returned`.
    cell: ({ returned }) => (
      <span className="two">
        <span>{partyText(returned)}</span>
        <small className="quiet">{returned.return_number}</small>
      </span>
    ),
  },
  { key: 'when', label: 'Data', like: '00/00, 00:00', cell: ({ returned }) => formatDayAndTime(returned.created_at) },
  {
    key: 'state',
    label: 'Situação',
    // `setApart` looks at the item's own status and not at the return's, so pending items of a
    // cancelled return are listed too and need this tag.
    cell: ({ returned }) =>
      isCancelled(returned) ? (
        <Tag type="error">Devolução cancelada</Tag>
      ) : (
        <span className="waits">Em quarentena</span>
      ),
  },
  {
    key: 'quantity',
    label: 'Quantidade',
    number: true,
    like: '00',
    // An item without a unit is counted in "UN".
    cell: item => (
      <span className="two">
        <b>{formatQuantity3(item.quantity)}</b>
        <small className="quiet">{item.unit || 'UN'}</small>
      </span>
    ),
  },
]
