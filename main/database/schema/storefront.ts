/** What this computer keeps of the shop's site. */

import { table } from './table'

export const onlineOrderInbox = table(
  'online_order_inbox',
  {
    remote_id: 'INTEGER PRIMARY KEY',
    order_number: "TEXT NOT NULL DEFAULT ''",
    customer_name: "TEXT NOT NULL DEFAULT ''",
    customer_phone: "TEXT NOT NULL DEFAULT ''",
    customer_email: "TEXT NOT NULL DEFAULT ''",
    customer_document: "TEXT NOT NULL DEFAULT ''",
    total: 'REAL NOT NULL DEFAULT 0',
    total_cents: 'INTEGER NOT NULL DEFAULT 0',
    status: "TEXT NOT NULL DEFAULT 'created'",
    approval_status: "TEXT NOT NULL DEFAULT 'pending'",
    preparation_status: "TEXT NOT NULL DEFAULT 'pending'",
    collection_status: "TEXT NOT NULL DEFAULT 'pending'",
    payment_method: "TEXT NOT NULL DEFAULT ''",
    payment_detail_method: "TEXT NOT NULL DEFAULT ''",
    payment_label: "TEXT NOT NULL DEFAULT ''",
    fulfillment: "TEXT NOT NULL DEFAULT ''",
    fulfillment_label: "TEXT NOT NULL DEFAULT ''",
    delivery_status: "TEXT NOT NULL DEFAULT ''",
    created_at: "TEXT NOT NULL DEFAULT ''",
    remote_updated_at: "TEXT NOT NULL DEFAULT ''",
    seen_at: 'TEXT',
    seen_by: "TEXT NOT NULL DEFAULT ''",
    last_notified_at: 'TEXT',
    /**
     * When this computer told of it and sent it to the kitchen: once for each order, whichever way it came. Missing while
     * that is still to be done, and empty where it came too late for that.
     */
    announced_at: 'TEXT',
    /** Which run of the program began its ticket for the kitchen; missing before, and once the paper is out. */
    ticket_run: 'TEXT',
    order_json: "TEXT NOT NULL DEFAULT '{}'",
    cached_at: 'TEXT NOT NULL',
  },
  {
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_online_order_status ON online_order_inbox (status,seen_at,remote_id DESC)',
      'CREATE INDEX IF NOT EXISTS idx_online_order_created ON online_order_inbox (created_at DESC,remote_id DESC)',
      'CREATE INDEX IF NOT EXISTS idx_online_order_untold ON online_order_inbox (remote_id) WHERE announced_at IS NULL',
      // Whoever counts a shelf asks which goods are out, with each product.
      `CREATE INDEX IF NOT EXISTS idx_online_order_unfinished ON online_order_inbox (created_at)
        WHERE collection_status <> 'paid' OR status NOT IN ('delivered', 'completed')`,
      // All that the list asks for before it shows a page: the orders themselves are long, and there are years of them.
      `CREATE INDEX IF NOT EXISTS idx_online_order_listed ON online_order_inbox (remote_id DESC, order_number,
        customer_name, customer_phone, payment_label, status, seen_at, created_at)`,
    ],
  },
)

/** What was done with an order here and the cloud has not confirmed yet. */
export const onlineOrderOutbox = table(
  'online_order_outbox',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    remote_id: 'INTEGER NOT NULL',
    action: 'TEXT NOT NULL',
    reason: "TEXT NOT NULL DEFAULT ''",
    operator: "TEXT NOT NULL DEFAULT 'PDV'",
    payload_json: "TEXT NOT NULL DEFAULT '{}'",
    status: "TEXT NOT NULL DEFAULT 'pending'",
    attempts: 'INTEGER NOT NULL DEFAULT 0',
    last_error: "TEXT NOT NULL DEFAULT ''",
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
    sent_at: 'TEXT',
  },
  {
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_online_order_outbox_status ON online_order_outbox (status,id)',
      'CREATE INDEX IF NOT EXISTS idx_online_order_outbox_remote ON online_order_outbox (remote_id,id DESC)',
    ],
  },
)

/** One line for each order: `sent_at` is missing until the cloud has heard it. */
const acknowledgement = {
  remote_id: 'INTEGER PRIMARY KEY',
  operator: "TEXT NOT NULL DEFAULT 'PDV'",
  attempts: 'INTEGER NOT NULL DEFAULT 0',
  last_error: "TEXT NOT NULL DEFAULT ''",
  created_at: 'TEXT NOT NULL',
  updated_at: 'TEXT NOT NULL',
  sent_at: 'TEXT',
} as const

/** That an order has reached this computer. */
export const onlineOrderAckOutbox = table('online_order_ack_outbox', acknowledgement, {
  indexes: ['CREATE INDEX IF NOT EXISTS idx_online_order_ack_pending ON online_order_ack_outbox (sent_at,updated_at)'],
})

/** That somebody has looked at it. */
export const onlineOrderViewOutbox = table('online_order_view_outbox', acknowledgement, {
  indexes: [
    'CREATE INDEX IF NOT EXISTS idx_online_order_view_pending ON online_order_view_outbox (sent_at,updated_at)',
  ],
})

/** What the online store was last told of each product. One that is gone here stays until the store has heard of that. */
export const storefrontTold = table(
  'storefront_told_products',
  {
    product_id: 'INTEGER PRIMARY KEY',
    /** The product as it was then; empty where it must be told anew. */
    version: "TEXT NOT NULL DEFAULT ''",
    /** The photos that the store has of it. */
    photos: "TEXT NOT NULL DEFAULT ''",
    /** How often others were chosen since: they are on their way. */
    photos_due: 'INTEGER NOT NULL DEFAULT 0',
  },
  {
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_storefront_photos_due ON storefront_told_products (product_id) WHERE photos_due > 0',
    ],
  },
)

/** Which customer here somebody is who registered at the online store. */
export const storefrontCustomerLinks = table('storefront_customer_links', {
  remote_id: 'TEXT PRIMARY KEY',
  customer_id: 'INTEGER NOT NULL',
  updated_at: 'TEXT NOT NULL',
})
