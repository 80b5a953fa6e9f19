import type { restaurantTableItems, restaurantTables, tablePartialPayments } from '../database/schema/service'
import type { RowOf } from '../database/schema/table'

export type RestaurantTable = RowOf<typeof restaurantTables>
export type TableItem = RowOf<typeof restaurantTableItems>
export type TablePartial = RowOf<typeof tablePartialPayments>

/** A table as lists and the board show it: what stands on it, what was paid ahead, what is left. */
export type OpenTableRow = RestaurantTable & {
  items_total: number
  item_count: number
  subtotal: number
  /** The same as `subtotal`: older screens know it by this name. */
  original_total: number
  partial_paid: number
  /** What is left to pay; `total` says the same. */
  remaining: number
}

/** An open line of a tab, under both names that its readers use. */
export type TabLine = Omit<TableItem, 'remote_order_id' | 'updated_at' | 'sent_to_kitchen_at'> & {
  product_local_id: number | null
  name: string
  price: number
  cloud_sync_key: string
  barcode: string
  sku: string
}

/** A line with its share of what guests paid ahead: the oldest are paid first. */
export type PaidTabLine = TabLine & {
  line_total: number
  paid_amount: number
  remaining_amount: number
  paid_quantity: number
  remaining_quantity: number
  payment_status: 'paid' | 'partial' | 'open'
}

/** The account of an open table. */
export type TablePartialSummary = {
  ok: true
  table: OpenTableRow
  items: PaidTabLine[]
  subtotal: number
  paid: number
  partial_paid: number
  remaining: number
  total: number
  paid_item_count: number
  partial_item_count: number
  /** What guests paid ahead and no final sale has taken over yet, newest first. */
  rows: (TablePartial & { method_kind: string; payment_provider: string })[]
}

/** What a till knows of a tab when it saves it: both together, or everything there is replaced. */
export type TabKnown = {
  /** `content_revision` as the till last saw it. */
  expectedRevision?: number
  knownTableItemIds?: number[]
}

/** The answer to a saved tab. The till keeps revision and ids for its next save, and reads the tab anew after a merge. */
export type SavedTab = {
  ok: true
  table: RestaurantTable
  items: TabLine[]
  lineKeyMap: Record<string, number>
  printed: { ok: true; queued?: boolean; skipped: boolean; reason: string }
  newItemsPrinted: 0
  newItemsQueued: number
  mergedConcurrentChanges: boolean
  previousRevision: number
  contentRevision: number
  /** The kitchen has everything that stands on the tab. */
  kitchenSent: boolean
}
