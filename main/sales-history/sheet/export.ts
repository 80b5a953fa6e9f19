import { join } from 'node:path'
import { wholeDate } from '../../../common/dates'
import { textOf } from '../../../common/fields'
import { statement } from '../../database/statements'
import { businessDate } from '../../frame/clock'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { inTurns } from '../../frame/turns'
import { saveWorkbook, type WorkbookWriter } from '../../frame/workbook-file'
import { writeTable } from '../../frame/workbook-table'
import type { SaleRow } from '../../sale/store/store-sale'
import { matchingSales, withSession } from '../list/local-filter'
import { salesFilterOf } from '../list/query'
import { scopeInForce } from '../list/scope'
import { type ExportedItem, type ExportedPayment, itemColumns, paymentColumns, saleColumns } from './columns'

export type SalesExportRequest = {
  search?: string
  status?: string
  paymentMethod?: string
  dateFrom?: string
  dateTo?: string
}

/** Writes the sales that the list's search and dates mean, whatever their state, with their items and payments. */
export async function exportSales(request: SalesExportRequest = {}) {
  const ids = chosenSales(request ?? {})
  const context = tenantRequestContext()
  const saved = await saveWorkbook(
    {
      title: 'Exportar vendas',
      path: join(state.desktop.folder('documents'), `QuorvoOnline-Vendas-${businessDate()}.xlsx`),
    },
    workbook => inTurns(write(workbook, ids, () => assertTenantRequestContext(context))),
  )
  return saved ? { canceled: false as const, filePath: saved.filePath, ...saved.result } : { canceled: true as const }
}

function chosenSales({ search, status, paymentMethod, dateFrom, dateTo }: SalesExportRequest): number[] {
  // A sheet tells nobody more than the list from which it is asked for.
  const filter = salesFilterOf(scopeInForce({ search, paymentMethod }).query)
  const range = { ...filter.range, dateFrom: wholeDate(dateFrom), dateTo: wholeDate(dateTo) }
  const { where, values } = matchingSales(state.db, { ...filter, range }, false)
  const asked = textOf(status).replace(/^all$/, '')
  return statement<number>(
    state.db,
    `SELECT s.id FROM ${withSession('sales')} WHERE ${where} AND (@asked = '' OR s.status = @asked)
     ORDER BY s.created_at DESC, s.id DESC`,
  )
    .pluck()
    .all({ ...values, asked }) as number[]
}

const ofSales = 'IN (SELECT value FROM json_each(?))'

const itemQuery = `SELECT i.*, s.number, s.surcharge_percent FROM sale_items i JOIN sales s ON s.id = i.sale_id
  WHERE i.sale_id ${ofSales} ORDER BY i.sale_id, i.id`

const paymentQuery = `SELECT p.*, s.number, t.nsu, t.authorization_code, t.card_brand, t.card_last4
  FROM sale_payments p JOIN sales s ON s.id = p.sale_id
  LEFT JOIN tef_transactions t ON t.id = (SELECT max(id) FROM tef_transactions
    WHERE provider_reference = p.external_payment_id AND COALESCE(p.external_payment_id, '') <> '')
  WHERE p.sale_id ${ofSales} ORDER BY p.sale_id, p.id`

function* write(workbook: WorkbookWriter, ids: readonly number[], check: () => void) {
  const read = <Row>(sql: string) => {
    const query = statement<Row>(state.db, sql)
    return (some: readonly number[]) => {
      check()
      return query.all(JSON.stringify(some))
    }
  }
  const found = read<SaleRow>(`SELECT * FROM sales WHERE id ${ofSales}`)
  const sales = (some: readonly number[]) => {
    const rows = new Map(found(some).map(sale => [sale.id, sale]))
    return some.flatMap(id => rows.get(id) ?? [])
  }
  const inOrder = ids.toSorted((one, other) => one - other)
  const count = yield* writeTable(workbook, { name: 'Vendas', columns: saleColumns, rows: inPieces(ids, sales) })
  const items = yield* writeTable(workbook, {
    name: 'Itens',
    columns: itemColumns,
    rows: inPieces(inOrder, read<ExportedItem>(itemQuery)),
  })
  const payments = yield* writeTable(workbook, {
    name: 'Pagamentos',
    columns: paymentColumns,
    rows: inPieces(inOrder, read<ExportedPayment>(paymentQuery)),
  })
  return { count, items, payments }
}

/** The till sells between one piece and the next. */
function* inPieces<Row>(ids: readonly number[], read: (ids: readonly number[]) => Row[]) {
  for (let at = 0; at < ids.length; at += 200) yield* read(ids.slice(at, at + 200))
}
