import { type Fields, listOf, textOf } from '../../../common/fields'
import { recordOf } from '../../../common/json'
import { isCreditReceiptRow } from '../../../common/selling/sale-record'
import { afterCatalogChange } from '../../catalog/after-change'
import { registerToCompare, tellAgain } from '../../computer/registers-in-copy'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { state } from '../../frame/state'
import { assertTenantRequestContext, type TenantRequestContext } from '../../frame/tenant-context'
import type { SaleRow } from '../../sale/store/store-sale'
import { takeSaleBack } from '../../sales-history/cancel/take-back'
import { soldStatus } from '../../sales-history/company-copy/rows'
import { historyPage } from '../history/page'
import { recordToSend } from '../push/sales/collect'
import { readStockAgain } from '../push/stock/read-again'

/**
 * A copy has the sales of a replaced register as they stood when it was made. What became of them since, the company has
 * heard: told from here, a cancelled one would be sold again. So the company is asked first, and what it knows otherwise is
 * kept back. Unheard, they wait for the next push; what was never told goes in any case.
 */
export async function compareSalesInCopy(historyShared: boolean, context: TenantRequestContext): Promise<void> {
  const register = registerToCompare()
  // What went back in cash is booked to the drawer of whoever is at the till.
  if (!register || !state.currentOperator) return
  let changed: Fields[] = []
  try {
    if (historyShared) changed = await toldSince(textOf(register.copiedAt))
  } catch (error) {
    assertTenantRequestContext(context)
    appendRuntimeLog(`Vendas da cópia não comparadas com as da empresa: ${messageOf(error)}`)
    if (!isToldToHostAlone(error)) return
  }
  const comparedAt = now()
  const productIds = state.db
    .transaction(() => {
      tellAgain(register, comparedAt)
      // The cloud's stock has long had what moves here only now, so no news of it comes.
      readStockAgain(0)
      return changed.flatMap(row => keepBack(row, register.fingerprint, comparedAt))
    })
    .immediate()
  if (productIds.length)
    afterCatalogChange({ ids: productIds, reason: 'do cancelamento da venda', source: 'sale-cancelled' })
}

/** It will be so tomorrow, too, and the office has to reach these sales. */
const isToldToHostAlone = (error: unknown) => [403, 404, 405].includes((error as { status?: number }).status ?? 0)

/** More than the clocks of a shop and its cloud differ. */
const dayMs = 86_400_000

/** By the register's own clock. */
async function toldSince(copiedAt: string): Promise<Fields[]> {
  const told: Fields[] = []
  const from = new Date((Date.parse(copiedAt) || dayMs) - dayMs).toISOString()
  let after: Fields | undefined = { at: from.replace('T', ' ').replace('Z', '000') }
  while (after) {
    const { rows, cursor, hasMore } = await historyPage(after)
    told.push(...rows.filter(({ payload }) => textOf(recordOf(payload).updatedAt) > copiedAt))
    after = hasMore ? cursor : undefined
  }
  return told
}

const factsOf = ({ status, total, creditOpen, items, payments }: Fields): string =>
  JSON.stringify([
    ...[status, total, creditOpen],
    listOf(items).map(item => [item.itemKey, item.quantity, item.total]),
    listOf(payments).map(({ methodCode, amount }) => [methodCode, amount]),
  ])

/** Answers whose stock has changed here. */
function keepBack(row: Fields, register: string, comparedAt: string): number[] {
  const sale = statement<SaleRow>(
    state.db,
    'SELECT * FROM sales WHERE sync_uuid = ? AND origin_device_fingerprint = ?',
  ).get(textOf(row.local_uuid), register)
  // It may have been told late, or only its note came since.
  if (!sale || factsOf(recordOf(recordToSend(sale.id))) === factsOf(recordOf(row.payload))) return []
  statement(state.db, 'UPDATE sales SET synced_at = ? WHERE id = ?').run(comparedAt, sale.id)
  return soldStatus(row) === 'cancelled' && !isCreditReceiptRow(sale) ? cancelToo(sale) : []
}

/** Notes and card payments were taken back there, and the cash came out of the drawer that is this one's now. */
function cancelToo({ id, number }: SaleRow): number[] {
  const approver = { name: 'Caixa substituído' }
  const reason = 'Cancelada no caixa que este computador substitui'
  const cancellation = { saleId: id, reason, approver, source: 'replaced_register', fromElsewhere: false }
  try {
    return takeSaleBack(cancellation, { fiscal: false, tef: false })?.productIds ?? []
  } catch (refusal) {
    appendRuntimeLog(`Venda ${number}, cancelada no caixa substituído, continua aqui: ${messageOf(refusal)}`)
    return []
  }
}
