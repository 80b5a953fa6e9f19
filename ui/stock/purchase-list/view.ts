import { textOf } from '../../../common/fields'
import { foldSearchText } from '../../../common/text'
import type { PurchaseListData, PurchaseListGroup, PurchaseListRow } from '../../../main/stock/purchase-list/types'
import { moneyText } from '../../shell/kit/fields/money-text'
import { numberText } from '../../shell/kit/fields/number-text'

/** What the stock asks for, and what somebody wants besides. */
export type ListTab = 'recommended' | 'manual'

const isRecommended = ({ source }: Pick<PurchaseListRow, 'source'>): boolean => textOf(source).startsWith('automatic')

export const badgeOf = ({ source }: Pick<PurchaseListRow, 'source'>): string =>
  ({ automatic: 'Automático', automatic_custom: 'Automático ajustado' })[textOf(source)] ?? 'Editável'

export const amountOf = (quantity: number, { unit }: Pick<PurchaseListRow, 'unit'>): string =>
  `${numberText(quantity, 6)} ${unit}`

export const countText = (items: readonly PurchaseListRow[]): string =>
  `${items.length} produto(s) • estimado ${moneyText(costOf(items))}`

export const costOf = (items: readonly PurchaseListRow[]): number =>
  items.reduce((sum, { estimated_cost }) => sum + estimated_cost, 0)

/** The items of a tab that somebody looks for, supplier by supplier. */
export function visibleGroups(groups: readonly PurchaseListGroup[], tab: ListTab, search: string): PurchaseListGroup[] {
  const words = foldSearchText(search)
  const isFound = (row: PurchaseListRow, supplier: string) =>
    [row.name, row.barcode, row.sku, supplier].some(text => foldSearchText(text).includes(words))
  return groups
    .map(group => ({
      ...group,
      items: group.items.filter(
        row => isRecommended(row) === (tab === 'recommended') && isFound(row, group.supplier_name),
      ),
    }))
    .filter(({ items }) => items.length)
}

/** One page of them. A supplier with many items goes on over several. */
export function pageOfGroups(
  groups: readonly PurchaseListGroup[],
  page: number,
  size: number,
): { group: PurchaseListGroup; items: PurchaseListRow[] }[] {
  let before = -(page - 1) * size
  return groups.flatMap(group => {
    const items = group.items.slice(Math.max(0, -before), Math.max(0, size - before))
    before += group.items.length
    return items.length ? [{ group, items }] : []
  })
}

/** "12 KG · 30 UN" */
export const unitsText = ({ totalsByUnit }: Pick<PurchaseListData, 'totalsByUnit'>): string =>
  Object.entries(totalsByUnit)
    .map(([unit, quantity]) => amountOf(quantity, { unit }))
    .join(' · ') || '0'
