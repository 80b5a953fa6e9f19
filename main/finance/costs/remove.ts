/*
 * Takes costs out of the books by marking them inactive; the rows stay in the table. Both ways in
 * choose their entries through `chosenCosts` and end in `deactivate`, but only the safe one
 * touches goods: it moves them back, marks their lines as reversed and writes the audit record in
 * one transaction. Whatever has to be announced follows after the commit.
 */
import { idOf, textOf } from '../../../common/fields'
import type { CostEntry, CostEntryItem } from '../../../common/finance/cost'
import { decimals } from '../../../common/pricing/rounding'
import { afterCatalogChange } from '../../catalog/after-change'
import { scheduleOperationalSync } from '../../changes/schedule'
import { costEntries, costEntryItems } from '../../database/schema/finance'
import { updateRow } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { moveGoods } from '../../stock/movement'
import { moveContents } from '../../stock/opened'
import { activeCost, type CostChoice, costSeries, goneEntry } from './entry'
import { itemsOf } from './waste'

/** Takes entries out of the books and leaves the stock as it is. */
export function removeCosts(choice: CostChoice): { ok: true } {
  // A choice that finds nothing is no error here: there is nothing to update and the answer is
  // still ok.
  state.db.transaction(() => deactivate(chosenCosts(choice), now()))()
  return { ok: true }
}

type RemovedCosts = { ok: true; count: number; restoredItems: number }

/** Takes entries out of the books and puts the goods that they wrote off back into the stock: all of it, or nothing. */
export function removeCostsSafely(choice: CostChoice): RemovedCosts {
  const entries = chosenCosts(choice)
  if (!entries.length) throw new Error(goneEntry)
  const stamp = now()
  // An error from `giveBack` rolls back the goods returned before it, so an entry stays active as
  // long as one of its lines cannot be returned.
  const back = state.db.transaction(() => {
    // Lines already marked as reversed are skipped, or their goods would enter the stock twice.
    const items = entries.flatMap(({ id }) => itemsOf(id)).filter(({ reversed_at }) => !reversed_at)
    for (const item of items) giveBack(item, stamp)
    deactivate(entries, stamp)
    audit(state.currentOperator?.id, 'cost.deleted_safely', {
      ids: entries.map(({ id }) => id),
      group: textOf(choice.group),
      restoredItems: items.length,
    })
    return items
  })()

  // A product with several lines is announced once. Where no goods moved, the catalog is unchanged
  // and scheduling the sync is enough.
  if (back.length)
    afterCatalogChange({
      ids: [...new Set(back.map(({ product_id }) => product_id))],
      reason: 'do estorno de um desperdício de estoque',
      source: 'stock-waste-reversed',
    })
  else scheduleOperationalSync('da remoção de um lançamento de custo')
  return { ok: true, count: entries.length, restoredItems: back.length }
}

/**
 * A group wins over an id when both are sent. Only active entries are found, so a second removal
 * gets an empty list.
 */
function chosenCosts({ id, group }: CostChoice): CostEntry[] {
  const series = textOf(group)
  if (series) return costSeries(series)
  return [activeCost(idOf(id))].filter(entry => entry !== undefined)
}

function deactivate(entries: readonly CostEntry[], stamp: string): void {
  for (const { id } of entries) updateRow(state.db, costEntries, id, { active: 0, updated_at: stamp })
}

function giveBack(item: CostEntryItem, stamp: string): void {
  const { product_id: productId, quantity: by } = item
  const reason = `Estorno do desperdício #${item.cost_entry_id}`
  // The quantity goes in as a positive number, the reverse of the write-off. The size that was
  // really moved is compared afterwards, so that goods of one size do not end up in another.
  const moved = moveGoods(productId, by, { variantId: item.variant_id, reason, stamp })
  // Nor can a size that is gone have its goods back.
  if (!moved || (item.variant_id && moved.variantId !== item.variant_id)) {
    const name = [item.product_name, item.variant_name].filter(Boolean).join(' • ')
    throw new Error(`Não foi possível estornar ${name}: produto não encontrado.`)
  }
  const opened = moveContents({ productId, by, mover: 'waste', lineId: item.id }, { reason, stamp })
  // `reversed_at` is the mark that the safe removal filters by. The stock noted is the one after
  // `moveContents` where that gave a result, otherwise the one after `moveGoods`.
  updateRow(state.db, costEntryItems, item.id, {
    reversed_at: stamp,
    stock_reversed_after: decimals((opened ?? moved).after, 6),
  })
}
