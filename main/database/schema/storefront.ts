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
    /** When this computer told of it and sent it to the kitchen: once for each order, whichever way it came. */
    announced_at: 'TEXT',
    order_json: "TEXT NOT NULL DEFAULT '{}'",
    cached_at: 'TEXT NOT NULL',
  },
  {
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_online_order_status ON online_order_inbox (status,seen_at,remote_id DESC)',
      'CREATE INDEX IF NOT EXISTS idx_online_order_created ON online_order_inbox (created_at DESC,remote_id DESC)',
    ],
  },
)
