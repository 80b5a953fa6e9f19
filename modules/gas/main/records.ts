/*
 * Describes the data that the deliveries' reads, writes and reports hand to each other; nothing
 * here runs. The row types come from the table definitions through RowOf, so a new column appears
 * in them by itself, and the detail types add to a row what has to be looked up or counted.
 */
import type {
  deliveryDrivers,
  deliveryEvents,
  deliveryItems,
  deliveryOrders,
  deliveryRoutes,
} from '../../../main/database/schema/deliveries'
import type { RowOf } from '../../../main/database/schema/table'

export type OrderStatus = 'waiting' | 'in_transit' | 'delivered' | 'cancelled'

/** Who gets the goods, and where, as it was agreed for this order. */
export type DeliveryCustomer = {
  /**
   * Optional, since an order can outlive its customer: updateDelivery puts the id in only where
   * customer_id is still set.
   */
  id?: number
  name: string
  phone: string
  address: string
  number: string
  complement: string
  neighborhood: string
  city: string
  city_code: string
  state: string
  zip_code: string
  reference: string
}

export type DeliveryRoute = RowOf<typeof deliveryRoutes>
export type DeliveryItem = RowOf<typeof deliveryItems>
/**
 * Narrows three text columns to the values that the code handles. This holds for the compiler
 * alone: a row read from the database is not checked against it.
 */
export type DeliveryOrderRow = Omit<RowOf<typeof deliveryOrders>, 'status' | 'payment_timing' | 'payment_state'> & {
  status: OrderStatus
  payment_timing: 'now' | 'delivery'
  payment_state: 'pending' | 'paid' | 'cancelled'
}

export type DeliveryOrderDetail = DeliveryOrderRow & {
  /** As it is printed: G000042. */
  number: string
  customer: DeliveryCustomer
  items: DeliveryItem[]
  route: DeliveryRoute | null
  events: RowOf<typeof deliveryEvents>[]
}

export type DeliveryRouteDetail = DeliveryRoute & { orders: DeliveryOrderDetail[] }

/**
 * The count is no column; the query in routes/drivers.ts works it out at each read.
 */
export type DeliveryDriver = RowOf<typeof deliveryDrivers> & { in_transit: number }

export type DeliveryMethod = { code: string; name: string; kind: string; provider: string }

/**
 * A status without orders has no entry here, rather than one with a count of 0.
 */
export type DeliveryCounts = { status: OrderStatus; count: number }[]

/**
 * One page of the list with what stands around it: total and pages follow the filter, while counts
 * and pendingCents cover all orders whatever is searched.
 */
export type DeliveryOverview = {
  rows: DeliveryOrderDetail[]
  total: number
  page: number
  pages: number
  counts: DeliveryCounts
  pendingCents: number
  drivers: DeliveryDriver[]
  methods: DeliveryMethod[]
  routes: DeliveryRoute[]
  today: string
  /** Another computer keeps the company's orders where this is false. */
  atHost: boolean
  canManage: boolean
  canCustomers: boolean
  canReports: boolean
}

type Totals = { paidCents: number; pendingCents: number }

export type DeliveryReport = {
  start: string
  end: string
  /**
   * The number of orders includes the cancelled ones, but orderedCents and feesCents do not; the
   * cancelled have their own sum in cancelledCents.
   */
  summary: Record<OrderStatus, number> & {
    orders: number
    orderedCents: number
    paidCents: number
    pendingCents: number
    cancelledCents: number
    feesCents: number
  }
  /**
   * The id 0 gathers the orders that have no driver yet.
   */
  byDriver: (Totals & { id: number; name: string; orders: number; inTransit: number; delivered: number })[]
  byPayment: (Totals & { code: string; name: string })[]
  rows: (Pick<
    DeliveryOrderRow,
    | 'id'
    | 'status'
    | 'payment_state'
    | 'total_cents'
    | 'fee_cents'
    | 'created_at'
    | 'delivered_at'
    | 'paid_at'
    | 'method_code'
    | 'method_name'
    | 'sale_id'
    | 'driver_id'
  > & { driver_name: string; plate: string })[]
  note: string
}

/** Goods that an order keeps from being sold, in units of stock. */
export type ReservedLine = { product_id: number; variant_id: number; quantity: number }
