/*
 * Describes what repairs store and what they show. The row types come from the table definitions,
 * so a changed column reaches every type built on them, and the shown order leaves out the unlock
 * code and tells only whether there is one.
 */
import type { repairEvents, repairItems, repairOrders } from '../../../main/database/schema/repairs'
import type { RowOf } from '../../../main/database/schema/table'

export type RepairOrderRow = RowOf<typeof repairOrders>
export type RepairItem = RowOf<typeof repairItems>
export type RepairEvent = RowOf<typeof repairEvents>

/** What came back of the money; missing where nothing of these orders was ever charged. */
export type Returned = { returned_total?: number; net_total?: number }

/** An order without the code that unlocks its device. */
export type ShownOrder = Omit<RepairOrderRow, 'device_password' | 'agreed_discount'> &
  Returned & { has_device_password: boolean }

export type CheckEntry = { label: string; checked: boolean }

export type RepairOrder = ShownOrder & {
  checklist: CheckEntry[]
  /**
   * Null for a line that has no stock to count, such as labour.
   */
  items: (RepairItem & { stock_available: number | null })[]
  /** The newest first. */
  events: RepairEvent[]
}

export type RepairListRow = ShownOrder & { item_count: number }

export type RepairOptions = { deviceTypes: string[]; checklist: string[] }

/**
 * The counts by stage may be null, unlike the total, so whoever shows them needs a fallback.
 */
export type RepairFigures = {
  total: number
  open_count: number | null
  approval_count: number | null
  repair_count: number | null
  ready_count: number | null
  billed_total: number
  returned_total: number
  byStatus: { status: string; count: number; total: number }[]
}

export type ReportedOrder = Returned &
  Pick<
    RepairOrderRow,
    | 'id'
    | 'order_number'
    | 'customer_name'
    | 'device_type'
    | 'brand'
    | 'model'
    | 'status'
    | 'total'
    | 'sale_id'
    | 'removed_sale_id'
    | 'paid_at'
    | 'created_at'
  >

/**
 * An empty from or to means that end of the period is open. Cancelled orders count in rows and
 * orders, but in neither billed nor pending.
 */
export type RepairReport = {
  rows: ReportedOrder[]
  from: string
  to: string
  totals: { orders: number; open: number; billed: number; pending: number }
  byStatus: { status: string; count: number }[]
}
