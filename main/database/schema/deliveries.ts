/** Orders that the shop's own drivers bring to the customer. */

import { table } from './table'

/**
 * The unique request_id refuses a second row for a repeated request. sale_id is unique too, but
 * SQLite lets many rows be NULL there, so any number of orders can wait without a sale while one
 * sale belongs to one order at most. No foreign keys are declared: the database checks none of the
 * ids, and customer_json still tells who ordered when customer_id is emptied. Times such as
 * delivered_at are NULL until they are set, whereas scheduled_at is an empty text, so the two need
 * different tests.
 */
export const deliveryOrders = table(
  'gas_orders522',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    request_id: 'TEXT NOT NULL UNIQUE',
    /** Empty once a customer with finished orders was deleted. */
    customer_id: 'INTEGER',
    customer_json: 'TEXT NOT NULL',
    status: "TEXT NOT NULL DEFAULT 'waiting'",
    payment_timing: 'TEXT NOT NULL',
    method_code: 'TEXT NOT NULL',
    method_name: 'TEXT NOT NULL',
    change_for_cents: 'INTEGER NOT NULL DEFAULT 0',
    subtotal_cents: 'INTEGER NOT NULL',
    fee_cents: 'INTEGER NOT NULL DEFAULT 0',
    total_cents: 'INTEGER NOT NULL',
    notes: "TEXT NOT NULL DEFAULT ''",
    route_id: 'INTEGER',
    driver_id: 'INTEGER',
    sale_id: 'INTEGER UNIQUE',
    payment_state: "TEXT NOT NULL DEFAULT 'pending'",
    received_cents: 'INTEGER NOT NULL DEFAULT 0',
    change_cents: 'INTEGER NOT NULL DEFAULT 0',
    scheduled_at: "TEXT NOT NULL DEFAULT ''",
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
    dispatched_at: 'TEXT',
    delivered_at: 'TEXT',
    paid_at: 'TEXT',
    cancelled_at: 'TEXT',
    cancel_reason: "TEXT NOT NULL DEFAULT ''",
    version: 'INTEGER NOT NULL DEFAULT 1',
    created_by: 'INTEGER',
    received_by: "TEXT NOT NULL DEFAULT ''",
    /** The sale that will be stored once the money is there; empty for orders that weren't made at the till. */
    checkout_json: "TEXT NOT NULL DEFAULT ''",
    discount_cents: 'INTEGER NOT NULL DEFAULT 0',
  },
  {
    indexes: [
      'CREATE INDEX IF NOT EXISTS gas_orders_status522 ON gas_orders522 (status,created_at)',
      'CREATE INDEX IF NOT EXISTS gas_orders_customer522 ON gas_orders522 (customer_id,created_at)',
      'CREATE INDEX IF NOT EXISTS gas_orders_route522 ON gas_orders522 (route_id,status)',
    ],
  },
)

/**
 * Names, codes and prices are copied into the line, so a later change of the product leaves the
 * order as it was. A variant_id of 0 stands for no variant; unlike NULL it can be compared with =,
 * which the index on product and variant relies on. Prices are whole cents: 2 units at 11000 make
 * 22000. order_id has no foreign key, so deleting an order doesn't remove its lines.
 */
export const deliveryItems = table(
  'gas_order_items522',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    order_id: 'INTEGER NOT NULL',
    product_id: 'INTEGER NOT NULL',
    variant_id: 'INTEGER NOT NULL DEFAULT 0',
    name: 'TEXT NOT NULL',
    variant_name: "TEXT NOT NULL DEFAULT ''",
    sku: "TEXT NOT NULL DEFAULT ''",
    barcode: "TEXT NOT NULL DEFAULT ''",
    catalog_key: "TEXT NOT NULL DEFAULT ''",
    variant_key: "TEXT NOT NULL DEFAULT ''",
    variant_sku: "TEXT NOT NULL DEFAULT ''",
    variant_barcode: "TEXT NOT NULL DEFAULT ''",
    unit: 'TEXT NOT NULL',
    quantity: 'INTEGER NOT NULL',
    price_cents: 'INTEGER NOT NULL',
    total_cents: 'INTEGER NOT NULL',
  },
  {
    indexes: [
      'CREATE INDEX IF NOT EXISTS gas_items_product522 ON gas_order_items522 (product_id,variant_id,order_id)',
      'CREATE INDEX IF NOT EXISTS gas_items_order522 ON gas_order_items522 (order_id)',
    ],
  },
)

/** What an order from the till holds, in units of stock. */
export const deliveryReservations = table(
  'gas_stock_reservations524',
  {
    order_id: 'INTEGER NOT NULL',
    product_id: 'INTEGER NOT NULL',
    variant_id: 'INTEGER NOT NULL DEFAULT 0',
    quantity: 'REAL NOT NULL',
  },
  { indexes: ['CREATE INDEX IF NOT EXISTS gas_stock_order524 ON gas_stock_reservations524 (order_id)'] },
)

/**
 * Orders and routes hold a driver's id without a foreign key, so the database would let a driver
 * be deleted who is still named there; active can retire one and keep the row. A route copies
 * name, vehicle and plate, so changes here don't reach routes already stored.
 */
export const deliveryDrivers = table('gas_drivers522', {
  id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
  name: 'TEXT NOT NULL',
  phone: "TEXT NOT NULL DEFAULT ''",
  vehicle: "TEXT NOT NULL DEFAULT ''",
  plate: "TEXT NOT NULL DEFAULT ''",
  active: 'INTEGER NOT NULL DEFAULT 1',
  version: 'INTEGER NOT NULL DEFAULT 1',
  created_at: 'TEXT NOT NULL',
  updated_at: 'TEXT NOT NULL',
})

/** One driver leaving with a set of orders. */
export const deliveryRoutes = table('gas_routes522', {
  id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
  request_id: 'TEXT NOT NULL UNIQUE',
  driver_id: 'INTEGER NOT NULL',
  driver_name: 'TEXT NOT NULL',
  vehicle: "TEXT NOT NULL DEFAULT ''",
  plate: "TEXT NOT NULL DEFAULT ''",
  status: "TEXT NOT NULL DEFAULT 'in_transit'",
  notes: "TEXT NOT NULL DEFAULT ''",
  created_at: 'TEXT NOT NULL',
  closed_at: 'TEXT',
})

/**
 * Both order_id and route_id may be NULL, so an entry can concern an order, a route or both. The
 * index gives an order's entries in the order they were written; there is none for route_id, so a
 * search by route reads the whole table.
 */
export const deliveryEvents = table(
  'gas_events522',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    order_id: 'INTEGER',
    route_id: 'INTEGER',
    action: 'TEXT NOT NULL',
    details: "TEXT NOT NULL DEFAULT ''",
    operator_name: "TEXT NOT NULL DEFAULT ''",
    created_at: 'TEXT NOT NULL',
  },
  { indexes: ['CREATE INDEX IF NOT EXISTS gas_events_order522 ON gas_events522 (order_id,id)'] },
)

/** When a customer usually needs the next cylinder, and the landmark by which the driver finds the house. */
export const deliveryCustomers = table('gas_customer_preferences526', {
  customer_id: 'INTEGER PRIMARY KEY',
  interval_days: 'INTEGER NOT NULL DEFAULT 30',
  reference: "TEXT NOT NULL DEFAULT ''",
})
