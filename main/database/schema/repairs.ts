/** What a repair shop keeps of the devices that its customers leave. */

import { table } from './table'

/**
 * The CHECK keeps this to a single row. An insert without an id gets 1 in the empty table; the
 * next would get 2 and fail, so saving again must update or replace row 1. The value has no
 * default and must come with the insert.
 */
export const repairPreferences = table('technical_service_preferences', {
  id: 'INTEGER PRIMARY KEY CHECK(id=1)',
  value: 'TEXT NOT NULL',
})

/**
 * The customer's name, phone and document are kept here as well, so an order can stand without a
 * customer record. sale_id is a real reference and blocks the deletion of its sale until it is
 * emptied; removed_sale_id is a plain number and can name a sale that is gone. In agreed_discount
 * NULL and 0 differ: NULL means that nothing is kept aside, 0 is an agreed discount of nothing.
 * The device index starts with imei_serial, so a search by brand alone gains little from it.
 */
export const repairOrders = table(
  'technical_service_orders',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    order_number: 'TEXT NOT NULL UNIQUE',
    customer_id: 'INTEGER REFERENCES customers(id)',
    customer_name: "TEXT NOT NULL DEFAULT ''",
    customer_phone: "TEXT NOT NULL DEFAULT ''",
    customer_document: "TEXT NOT NULL DEFAULT ''",
    device_type: "TEXT NOT NULL DEFAULT 'Celular'",
    brand: "TEXT NOT NULL DEFAULT ''",
    model: "TEXT NOT NULL DEFAULT ''",
    color: "TEXT NOT NULL DEFAULT ''",
    imei_serial: "TEXT NOT NULL DEFAULT ''",
    /** Sealed, so that only this user on this computer can read it. */
    device_password: "TEXT NOT NULL DEFAULT ''",
    reported_defect: "TEXT NOT NULL DEFAULT ''",
    device_condition: "TEXT NOT NULL DEFAULT ''",
    accessories: "TEXT NOT NULL DEFAULT ''",
    diagnosis: "TEXT NOT NULL DEFAULT ''",
    solution: "TEXT NOT NULL DEFAULT ''",
    technician_name: "TEXT NOT NULL DEFAULT ''",
    priority: "TEXT NOT NULL DEFAULT 'normal'",
    status: "TEXT NOT NULL DEFAULT 'checkin'",
    estimated_delivery_at: "TEXT NOT NULL DEFAULT ''",
    warranty_days: 'INTEGER NOT NULL DEFAULT 90',
    checklist_json: "TEXT NOT NULL DEFAULT '[]'",
    notes: "TEXT NOT NULL DEFAULT ''",
    subtotal: 'REAL NOT NULL DEFAULT 0',
    discount: 'REAL NOT NULL DEFAULT 0',
    total: 'REAL NOT NULL DEFAULT 0',
    sale_id: 'INTEGER REFERENCES sales(id)',
    /** The sale that charged it, once old sales were cleaned up: what came back of its money is known by it. */
    removed_sale_id: 'INTEGER',
    paid_at: 'TEXT',
    delivered_at: 'TEXT',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
    /** The order's own, while a sale's amounts stand in its place. */
    agreed_discount: 'REAL',
  },
  {
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_technical_orders_status ON technical_service_orders (status,updated_at)',
      'CREATE INDEX IF NOT EXISTS idx_technical_orders_customer ON technical_service_orders (customer_id,customer_name)',
      'CREATE INDEX IF NOT EXISTS idx_technical_orders_device ON technical_service_orders (imei_serial,brand,model)',
      'CREATE INDEX IF NOT EXISTS idx_technical_orders_sale ON technical_service_orders (sale_id)',
      'CREATE INDEX IF NOT EXISTS idx_technical_orders_created ON technical_service_orders (created_at)',
    ],
  },
)

/**
 * Lines go with their order. The product is optional, so labour can be a line of its own with just
 * a description. The variant's id is no reference: deleting a variant is not blocked, and
 * variant_name still says which one it was. Quantity is REAL and takes parts such as 1.5. The
 * index on order and id returns the lines as they were entered, without a sort.
 */
export const repairItems = table(
  'technical_service_order_items',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    order_id: 'INTEGER NOT NULL REFERENCES technical_service_orders(id) ON DELETE CASCADE',
    product_id: 'INTEGER REFERENCES products(id)',
    item_type: "TEXT NOT NULL DEFAULT 'service'",
    description: "TEXT NOT NULL DEFAULT ''",
    quantity: 'REAL NOT NULL DEFAULT 1',
    unit: "TEXT NOT NULL DEFAULT 'UN'",
    unit_cost: 'REAL NOT NULL DEFAULT 0',
    unit_price: 'REAL NOT NULL DEFAULT 0',
    total: 'REAL NOT NULL DEFAULT 0',
    notes: "TEXT NOT NULL DEFAULT ''",
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
    variant_id: 'INTEGER',
    variant_name: "TEXT NOT NULL DEFAULT ''",
  },
  {
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_technical_items_order ON technical_service_order_items (order_id,id)',
      'CREATE INDEX IF NOT EXISTS idx_technical_items_product ON technical_service_order_items (product_id)',
    ],
  },
)

/**
 * The history of an order, deleted along with it. Reading by id keeps the order of entry even when
 * two events carry the same created_at, and the index serves just that. Status may be empty, which
 * leaves room for a note that changes nothing else.
 */
export const repairEvents = table(
  'technical_service_order_events',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    order_id: 'INTEGER NOT NULL REFERENCES technical_service_orders(id) ON DELETE CASCADE',
    status: "TEXT NOT NULL DEFAULT ''",
    note: "TEXT NOT NULL DEFAULT ''",
    operator_name: "TEXT NOT NULL DEFAULT ''",
    created_at: 'TEXT NOT NULL',
  },
  {
    indexes: ['CREATE INDEX IF NOT EXISTS idx_technical_events_order ON technical_service_order_events (order_id,id)'],
  },
)
