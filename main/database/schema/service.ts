/** Quotes, appointments, contracts, restaurant tables and kitchen tickets. */

import { table } from './table'

/**
 * The lines of a quote live in items_json, so no product is held by a reference and deleting one
 * does not touch old quotes. sale_id is a plain number too and may name a sale that no longer
 * exists. A customer record is optional, but a name is required. Many text columns have an empty
 * default and still accept NULL, so readers must treat both as nothing. A default such as the
 * title applies only when the column is left out; passing NULL to a NOT NULL column fails.
 */
export const serviceQuotes = table(
  'service_quotes',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    quote_number: 'TEXT NOT NULL UNIQUE',
    customer_id: 'INTEGER REFERENCES customers(id)',
    customer_name: 'TEXT NOT NULL',
    customer_document: "TEXT DEFAULT ''",
    customer_phone: "TEXT DEFAULT ''",
    customer_email: "TEXT DEFAULT ''",
    title: "TEXT NOT NULL DEFAULT 'Orçamento'",
    status: "TEXT NOT NULL DEFAULT 'draft'",
    subtotal: 'REAL NOT NULL DEFAULT 0',
    discount: 'REAL NOT NULL DEFAULT 0',
    total: 'REAL NOT NULL DEFAULT 0',
    valid_until: "TEXT DEFAULT ''",
    notes: "TEXT DEFAULT ''",
    items_json: "TEXT NOT NULL DEFAULT '[]'",
    public_token: 'TEXT NOT NULL',
    discount_mode: "TEXT NOT NULL DEFAULT 'fixed'",
    discount_value: 'REAL NOT NULL DEFAULT 0',
    terms: "TEXT DEFAULT ''",
    seller_name: "TEXT DEFAULT ''",
    timeline_json: "TEXT NOT NULL DEFAULT '[]'",
    cloud_public_url: "TEXT DEFAULT ''",
    cloud_pdf_url: "TEXT DEFAULT ''",
    cloud_synced_at: "TEXT DEFAULT ''",
    sent_at: 'TEXT',
    analysis_at: 'TEXT',
    negotiation_at: 'TEXT',
    approved_at: 'TEXT',
    pending_payment_at: 'TEXT',
    in_progress_at: 'TEXT',
    closed_at: 'TEXT',
    cancelled_at: 'TEXT',
    paid_at: 'TEXT',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
    list_subtotal: 'REAL NOT NULL DEFAULT 0',
    discount_type: "TEXT NOT NULL DEFAULT 'fixed'",
    additional: 'REAL NOT NULL DEFAULT 0',
    events_json: "TEXT NOT NULL DEFAULT '[]'",
    last_contact_at: 'TEXT',
    sale_id: 'INTEGER',
    converted_at: 'TEXT',
  },
  {
    indexes: ['CREATE INDEX IF NOT EXISTS idx_service_quotes_status_date ON service_quotes (status,created_at)'],
  },
)

/**
 * professional_id points to vendors, while the pet shop's agenda points to users, so the same
 * number means different people in the two tables. Percentage and amount of the deposit are stored
 * side by side and the database derives neither: whoever changes the total has to write both anew.
 * The index begins with start_at, which suits reading a day or a week in order; the status then
 * only filters within that range.
 */
export const serviceAppointments = table(
  'service_appointments',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    customer_id: 'INTEGER REFERENCES customers(id)',
    service_id: 'INTEGER REFERENCES products(id)',
    professional_id: 'INTEGER REFERENCES vendors(id)',
    customer_name: "TEXT DEFAULT ''",
    service_name: "TEXT DEFAULT ''",
    professional_name: "TEXT DEFAULT ''",
    start_at: 'TEXT NOT NULL',
    end_at: "TEXT DEFAULT ''",
    duration_minutes: 'INTEGER NOT NULL DEFAULT 30',
    total: 'REAL NOT NULL DEFAULT 0',
    deposit_percent: 'REAL NOT NULL DEFAULT 0',
    deposit_amount: 'REAL NOT NULL DEFAULT 0',
    status: "TEXT NOT NULL DEFAULT 'scheduled'",
    source: "TEXT NOT NULL DEFAULT 'local'",
    external_id: "TEXT DEFAULT ''",
    notes: "TEXT DEFAULT ''",
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
  },
  {
    indexes: ['CREATE INDEX IF NOT EXISTS idx_service_appointments_start ON service_appointments (start_at,status)'],
  },
)

/**
 * An ordinary contract and a membership with counted visits share this table; the public
 * membership is off unless it is switched on. The included services are ids in a JSON list, which
 * no foreign key guards. The index finds contracts of a status by due date. An empty next_due_date
 * sorts before every date, so a search for all that is due up to some day also returns contracts
 * without one, unless it leaves them out.
 */
export const serviceContracts = table(
  'service_contracts',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    customer_id: 'INTEGER REFERENCES customers(id)',
    title: 'TEXT NOT NULL',
    total_value: 'REAL NOT NULL DEFAULT 0',
    monthly_value: 'REAL NOT NULL DEFAULT 0',
    deposit_percent: 'REAL NOT NULL DEFAULT 0',
    deposit_amount: 'REAL NOT NULL DEFAULT 0',
    duration_months: 'INTEGER NOT NULL DEFAULT 1',
    billing_cycle: "TEXT NOT NULL DEFAULT 'monthly'",
    next_due_date: "TEXT DEFAULT ''",
    payment_method: "TEXT DEFAULT 'Pix'",
    contract_text: "TEXT DEFAULT ''",
    status: "TEXT NOT NULL DEFAULT 'active'",
    public_token: 'TEXT NOT NULL',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
    public_membership_enabled: 'INTEGER NOT NULL DEFAULT 0',
    membership_starts_at: "TEXT DEFAULT ''",
    membership_expires_at: "TEXT DEFAULT ''",
    visits_total: 'INTEGER NOT NULL DEFAULT 0',
    visits_used: 'INTEGER NOT NULL DEFAULT 0',
    included_service_ids_json: "TEXT DEFAULT '[]'",
  },
  {
    indexes: ['CREATE INDEX IF NOT EXISTS idx_service_contracts_status ON service_contracts (status,next_due_date)'],
  },
)

/**
 * An order can come from an appointment, from a contract or from neither, since all its references
 * may be empty. None of them says what happens on deletion, so an appointment, contract, customer
 * or vendor named here cannot be deleted while foreign keys are enforced. Only the title and the
 * two times must be given at insert.
 */
export const serviceWorkOrders = table('service_work_orders', {
  id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
  customer_id: 'INTEGER REFERENCES customers(id)',
  appointment_id: 'INTEGER REFERENCES service_appointments(id)',
  contract_id: 'INTEGER REFERENCES service_contracts(id)',
  professional_id: 'INTEGER REFERENCES vendors(id)',
  title: 'TEXT NOT NULL',
  stage: "TEXT DEFAULT ''",
  progress: 'INTEGER NOT NULL DEFAULT 0',
  due_date: "TEXT DEFAULT ''",
  status: "TEXT NOT NULL DEFAULT 'pending'",
  notes: "TEXT DEFAULT ''",
  image_path: "TEXT DEFAULT ''",
  created_at: 'TEXT NOT NULL',
  updated_at: 'TEXT NOT NULL',
})

/**
 * Each row is one stretch of a weekday, and nothing limits a person to one: 08:00 to 12:00 and
 * 14:00 to 18:00 are two rows for the same day. Both times are text and compare correctly only
 * with leading zeros, as '9:00' sorts after '14:00'. The rows go when their vendor is deleted,
 * unlike appointments, which hold the vendor back.
 */
export const serviceAvailability = table('service_availability', {
  id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
  professional_id: 'INTEGER REFERENCES vendors(id) ON DELETE CASCADE',
  weekday: 'INTEGER NOT NULL',
  start_time: 'TEXT NOT NULL',
  end_time: 'TEXT NOT NULL',
  slot_minutes: 'INTEGER NOT NULL DEFAULT 30',
  active: 'INTEGER NOT NULL DEFAULT 1',
})

/**
 * A new plan is active but not public, because the two flags have different defaults; showing it
 * outside takes a second step. Contracts have columns of the same kind for visits and services but
 * no reference to a plan, so editing or deleting a plan here leaves the contracts as they are.
 */
export const serviceMembershipPlans = table('service_membership_plans', {
  id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
  name: 'TEXT NOT NULL',
  description: "TEXT DEFAULT ''",
  price: 'REAL NOT NULL DEFAULT 0',
  billing_cycle: "TEXT NOT NULL DEFAULT 'monthly'",
  visits_total: 'INTEGER NOT NULL DEFAULT 0',
  included_service_ids_json: "TEXT NOT NULL DEFAULT '[]'",
  active: 'INTEGER NOT NULL DEFAULT 1',
  public_enabled: 'INTEGER NOT NULL DEFAULT 0',
  sort_order: 'INTEGER NOT NULL DEFAULT 0',
  created_at: 'TEXT NOT NULL',
  updated_at: 'TEXT NOT NULL',
})

/**
 * The row is the table in the room and outlasts its guests, so customer, total, opening and waiter
 * describe only those who sit there now. Suppose the bill was printed at content_revision 4:
 * bill_revision is 4, and one more change makes the content 5, so the paper is out of date. A NULL
 * there equals no revision, so no bill is out. Codes are unique, the empty default included, so at
 * most one table can go without a code. The opener's ids are plain text without a reference.
 */
export const restaurantTables = table(
  'restaurant_tables',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    code: "TEXT NOT NULL DEFAULT ''",
    name: 'TEXT NOT NULL',
    capacity: 'INTEGER NOT NULL DEFAULT 4',
    status: "TEXT NOT NULL DEFAULT 'available'",
    customer_name: "TEXT DEFAULT ''",
    total: 'REAL NOT NULL DEFAULT 0',
    opened_at: "TEXT DEFAULT ''",
    notes: "TEXT DEFAULT ''",
    /** What a person wrote there last, which tells it from the program's own notes. */
    written_notes: "TEXT DEFAULT ''",
    active: 'INTEGER NOT NULL DEFAULT 1',
    sort_order: 'INTEGER NOT NULL DEFAULT 0',
    content_revision: 'INTEGER NOT NULL DEFAULT 0',
    /** The revision that its guests have on paper: the bill is out as long as it is the last one. */
    bill_revision: 'INTEGER',
    /** A phone's sale has closed a bill here. The word that the table was paid still follows, and is about no later guests. */
    paid_word_due: 'INTEGER NOT NULL DEFAULT 0',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
    service_charge_enabled: 'INTEGER NOT NULL DEFAULT 0',
    service_charge_percent: 'REAL NOT NULL DEFAULT 0',
    service_charge_amount: 'REAL NOT NULL DEFAULT 0',
    order_mode: "TEXT NOT NULL DEFAULT 'dine_in'",
    remote_order_id: "TEXT DEFAULT ''",
    waiter_name: "TEXT DEFAULT ''",
    opened_by_operator_id: "TEXT DEFAULT ''",
    opened_by_operator_name: "TEXT DEFAULT ''",
    opened_by_device_id: "TEXT DEFAULT ''",
    opened_by_device_name: "TEXT DEFAULT ''",
    opened_source: "TEXT DEFAULT 'windows'",
  },
  {
    indexes: ['CREATE UNIQUE INDEX idx_restaurant_tables_code ON restaurant_tables (code)'],
  },
)

/**
 * Name, barcode and sku are kept beside the optional product_id, so a line stays readable without
 * the product. With quantity 3 and kitchen_quantity 2, one is still to be printed. NULL and 0 are
 * opposites here: NULL means that all of it is on paper, 0 that none is, so reading NULL as 0
 * would print old dishes again. With kitchen_quantity 2, a kitchen_ahead of 1 means that the first
 * printer has 3 and the second 2; -1 turns that round. Lines are deleted with their table.
 */
export const restaurantTableItems = table(
  'restaurant_table_items',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    table_id: 'INTEGER NOT NULL REFERENCES restaurant_tables(id) ON DELETE CASCADE',
    product_id: 'INTEGER REFERENCES products(id)',
    item_name: 'TEXT NOT NULL',
    product_cloud_sync_key: "TEXT DEFAULT ''",
    product_barcode: "TEXT DEFAULT ''",
    product_sku: "TEXT DEFAULT ''",
    quantity: 'REAL NOT NULL DEFAULT 1',
    unit: "TEXT NOT NULL DEFAULT 'UN'",
    fraction_mode: "TEXT DEFAULT ''",
    unit_price: 'REAL NOT NULL DEFAULT 0',
    total: 'REAL NOT NULL DEFAULT 0',
    notes: "TEXT DEFAULT ''",
    status: "TEXT NOT NULL DEFAULT 'open'",
    returnable_charge: 'INTEGER NOT NULL DEFAULT 0',
    returnable_source_product_id: 'INTEGER',
    returnable_source_table_item_id: 'INTEGER',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
    remote_order_id: "TEXT DEFAULT ''",
    waiter_name: "TEXT DEFAULT ''",
    sent_to_kitchen_at: 'TEXT',
    /** How much of it the kitchen has on paper. Empty on rows from before this was kept: all of it. */
    kitchen_quantity: 'REAL',
    /** What one kitchen printer has beyond that while the other fails: above zero the first, below zero the second. */
    kitchen_ahead: 'REAL NOT NULL DEFAULT 0',
    /** Which ready-made portion of the product it is. */
    fraction_preset_id: "TEXT DEFAULT ''",
    variant_id: 'INTEGER',
    variant_cloud_sync_key: "TEXT DEFAULT ''",
    variant_name: "TEXT DEFAULT ''",
    variant_sku: "TEXT DEFAULT ''",
    variant_barcode: "TEXT DEFAULT ''",
  },
  {
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_restaurant_table_items_table ON restaurant_table_items (table_id,status)',
    ],
  },
)

/**
 * The dishes are a JSON list on the ticket itself, so it does not depend on a sale or on products.
 * The number is not unique, so a ticket is found for certain only by its id. If ticket 12 came
 * first and the same sale orders more, ticket 15 carries 12 in first_ticket_id. The last two
 * indexes hold only rows where their column is filled; a search with "first_ticket_id = ?" can use
 * them, one for empty values cannot.
 */
export const preparationTickets = table(
  'preparation_tickets',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    ticket_number: 'TEXT NOT NULL',
    fulfillment: "TEXT NOT NULL DEFAULT 'takeaway'",
    customer_name: "TEXT DEFAULT ''",
    total: 'REAL NOT NULL DEFAULT 0',
    payment_status: "TEXT NOT NULL DEFAULT 'pending'",
    status: "TEXT NOT NULL DEFAULT 'preparing'",
    source: "TEXT NOT NULL DEFAULT 'pdv'",
    operator_name: "TEXT DEFAULT ''",
    items_json: "TEXT NOT NULL DEFAULT '[]'",
    notes: "TEXT DEFAULT ''",
    /** Of dishes that the same sale ordered later: the ticket by which the till knows it. */
    first_ticket_id: 'INTEGER',
    /** The order that the sale became: by phone, to be paid later. */
    online_order_id: 'INTEGER',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
  },
  {
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_preparation_tickets_status_created ON preparation_tickets (status,created_at)',
      'CREATE INDEX IF NOT EXISTS idx_preparation_tickets_created ON preparation_tickets (created_at)',
      `CREATE INDEX IF NOT EXISTS idx_preparation_tickets_first ON preparation_tickets (first_ticket_id)
       WHERE first_ticket_id IS NOT NULL`,
      `CREATE INDEX IF NOT EXISTS idx_preparation_tickets_order ON preparation_tickets (online_order_id)
       WHERE online_order_id IS NOT NULL`,
    ],
  },
)

/**
 * Neither the table nor the sales are references, so a payment stays when one of them is deleted.
 * The first index fits a search for a table's active payments that no final sale has taken up yet.
 * The unique index covers only rows with a real external id: NULL, empty and blank ones are left
 * out, so payments without one can repeat freely, while the same external id is refused the second
 * time. An upsert on that column must repeat the index's WHERE, or SQLite finds no matching
 * constraint.
 */
export const tablePartialPayments = table(
  'table_partial_payments',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    table_id: 'INTEGER NOT NULL',
    partial_sale_id: 'INTEGER',
    final_sale_id: 'INTEGER',
    payment_method_id: 'INTEGER',
    method_code: "TEXT DEFAULT ''",
    method_name: "TEXT DEFAULT ''",
    amount: 'REAL NOT NULL DEFAULT 0',
    received_amount: 'REAL NOT NULL DEFAULT 0',
    change_amount: 'REAL NOT NULL DEFAULT 0',
    payer_name: "TEXT DEFAULT ''",
    notes: "TEXT DEFAULT ''",
    status: "TEXT NOT NULL DEFAULT 'active'",
    operator_id: 'INTEGER',
    operator_name: "TEXT DEFAULT ''",
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
    external_payment_id: "TEXT DEFAULT ''",
    provider: "TEXT DEFAULT 'manual'",
  },
  {
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_table_partial_payments_table ON table_partial_payments (table_id,status,final_sale_id)',
      `CREATE UNIQUE INDEX idx_table_partial_payments_external_unique ON table_partial_payments (external_payment_id) WHERE TRIM(COALESCE(external_payment_id,''))<>''`,
    ],
  },
)
