/*
 * Lays the purchase list out as a compact receipt and sends it to the thermal printer. The list is
 * read through purchaseListData, so printing also follows the stock first; the choice of items is
 * applied afterwards. amountText also serves the messages, so a change to it shows in both.
 */
import { currency } from '../../../common/money'
import { onFirstUse } from '../../../common/on-first-use'
import { escapeHtml } from '../../../common/text'
import { formatBusinessDateTime, now } from '../../frame/clock'
import { getSetting } from '../../frame/settings'
import { printConfiguredThermalDocument } from '../../printing/pipeline/print'
import { thermalTextLabel } from '../../printing/receipt/elements'
import type { PrintResult } from '../../printing/types'
import { compactPrintHtml } from '../../reports/compact-print'
import { bold, center, section } from '../../reports/report-rows'
import { itemIds } from './edit'
import { purchaseListData } from './list'
import type { PurchaseListRow } from './types'

const amounts = onFirstUse(() => new Intl.NumberFormat('pt-BR', { maximumFractionDigits: 3 }))

/**
 * At most three decimals, written the Brazilian way: 0.1256 kg becomes "0,126 kg".
 */
export const amountText = (quantity: number, unit: string): string => `${amounts().format(quantity)} ${unit}`

export const printPurchaseList = ({ listIds = [] }: { listIds?: readonly number[] } = {}): Promise<PrintResult> =>
  printConfiguredThermalDocument(purchaseListHtml(listIds))

/** The list for whoever goes shopping, supplier by supplier; without ids all of it. */
export function purchaseListHtml(listIds: readonly number[] = []): string {
  const chosen = new Set(itemIds(listIds))
  // Groups left without items are dropped, or their supplier would stand there as an empty
  // heading.
  const groups = purchaseListData()
    .groups.map(group => ({
      ...group,
      items: group.items.filter(({ list_id }) => !chosen.size || chosen.has(list_id)),
    }))
    .filter(({ items }) => items.length)
  const items = groups.flatMap(group => group.items)
  // Summed from the items that remain, because each group still carries the estimate of all its
  // items.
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
function itemRow({ name, unit, stock, min_stock, pending_quantity }: PurchaseListRow): string {
  const below = `Atual ${amountText(stock, unit)} • mínimo ${amounts().format(min_stock)}`
  const buy = `Comprar ${amountText(pending_quantity, unit)}`
  // Units come from the product record and may hold any text, so both amounts are escaped before
  // they enter the markup.
  return `<div class="row"><span><strong>${thermalTextLabel(name, '')}</strong><br><small>${escapeHtml(below)}</small></span><strong>${escapeHtml(buy)}</strong></div>`
}
