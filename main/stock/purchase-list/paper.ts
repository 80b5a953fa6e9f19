import { currency } from '../../../common/money'
import { escapeHtml } from '../../../common/text'
import { bold, center, section } from '../../cash/reports/report-rows'
import { formatBusinessDateTime, now } from '../../frame/clock'
import { getSetting } from '../../frame/settings'
import { printConfiguredThermalDocument } from '../../printing/pipeline/print'
import type { PrintResult } from '../../printing/types'
import { compactPrintHtml } from '../../reports/compact-print'
import { itemIds } from './edit'
import { purchaseListData } from './list'
import type { PurchaseListRow } from './types'

export const amountText = (quantity: number, unit: string): string =>
  `${quantity.toLocaleString('pt-BR', { maximumFractionDigits: 3 })} ${unit}`

export const printPurchaseList = ({ listIds = [] }: { listIds?: readonly number[] } = {}): Promise<PrintResult> =>
  printConfiguredThermalDocument(purchaseListHtml(listIds), {
    silent: getSetting('notification_sound_enabled') === '0',
  })

/** The list for whoever goes shopping, supplier by supplier; without ids all of it. */
export function purchaseListHtml(listIds: readonly number[] = []): string {
  const chosen = new Set(itemIds(listIds))
  const groups = purchaseListData()
    .groups.map(group => ({
      ...group,
      items: group.items.filter(({ list_id }) => !chosen.size || chosen.has(list_id)),
    }))
    .filter(({ items }) => items.length)
  const items = groups.flatMap(group => group.items)
  const cost = items.reduce((sum, { estimated_cost }) => sum + estimated_cost, 0)
  return compactPrintHtml(
    'LISTA DE COMPRAS',
    [
      center(
        bold(getSetting('company_name') || 'Minha Empresa'),
        formatBusinessDateTime(now()),
        `${items.length} produto(s) • custo estimado ${currency(cost)}`,
      ),
      ...groups.flatMap(group => [section(group.supplier_name), ...group.items.map(itemRow)]),
      ...(items.length ? [] : [center('Nenhuma reposição selecionada')]),
    ].join('\n'),
  )
}

/** What has arrived already is not bought again. */
const itemRow = ({ name, unit, stock, min_stock, pending_quantity }: PurchaseListRow): string =>
  `<div class="row"><span>${bold(name)}<br><small>Atual ${escapeHtml(amountText(stock, unit))} • mínimo ${amountText(min_stock, '').trim()}</small></span><strong>Comprar ${escapeHtml(amountText(pending_quantity, unit))}</strong></div>`
