/** Cash sessions, stock movements, lots, suppliers, purchases and internal consumption. */

import { table } from './table'

/**
 * Closing figures such as closing_amount, expected_amount and difference have no default, so they
 * are NULL while the drawer has not been counted; a stored 0 is a real count of nothing. Keep that
 * distinction when reading them, for a COALESCE to 0 would make an open session look like an empty
 * drawer. The operator's name, role and username are copied beside operator_id, which has no
 * foreign key, so an old session still reads the same after the user is renamed.
 */
export const cashSessions = table('cash_sessions', {
  id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
  device_fingerprint: "TEXT NOT NULL DEFAULT ''",
  operator_name: 'TEXT NOT NULL',
  work_shift: "TEXT NOT NULL DEFAULT 'morning'",
  shift_start: "TEXT NOT NULL DEFAULT '06:00'",
  shift_end: "TEXT NOT NULL DEFAULT '12:00'",
  opened_at: 'TEXT NOT NULL',
  opening_amount: 'REAL NOT NULL DEFAULT 0',
  closed_at: 'TEXT',
  closing_amount: 'REAL',
  expected_amount: 'REAL',
  difference: 'REAL',
  status: "TEXT NOT NULL DEFAULT 'open'",
  closing_note: "TEXT DEFAULT ''",
  closed_by: "TEXT DEFAULT ''",
  operator_id: 'INTEGER',
  operator_role: "TEXT DEFAULT ''",
  operator_username: "TEXT DEFAULT ''",
  review_status: "TEXT DEFAULT ''",
  reviewed_at: 'TEXT',
  reviewed_by: "TEXT DEFAULT ''",
  reviewed_by_id: 'INTEGER',
  review_note: "TEXT DEFAULT ''",
  summary_printed_at: 'TEXT',
  closing_methods_json: "TEXT DEFAULT '{}'",
  review_methods_json: "TEXT DEFAULT '{}'",
  device_name: "TEXT NOT NULL DEFAULT ''",
  register_code: "TEXT NOT NULL DEFAULT ''",
  operator_reported_amount: 'REAL',
  verified_closing_amount: 'REAL',
  closing_corrected_at: 'TEXT',
  closing_corrected_by: "TEXT DEFAULT ''",
  closing_corrected_by_id: 'INTEGER',
  closing_correction_note: "TEXT DEFAULT ''",
})

/**
 * A movement cannot stand without its session, and since that reference has no ON DELETE action,
 * SQLite with foreign keys enforced refuses to delete a session that still has movements.
 * Employee, supplier, counterparty and authorizer are plain ids with a copied name, so the line
 * stays readable when the person's record changes. No constraint limits the sign of amount:
 * whoever writes or sums it has to read it together with type.
 */
export const cashMovements = table('cash_movements', {
  id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
  cash_session_id: 'INTEGER NOT NULL REFERENCES cash_sessions(id)',
  type: 'TEXT NOT NULL',
  amount: 'REAL NOT NULL',
  payment_method: "TEXT NOT NULL DEFAULT 'cash'",
  purpose_code: "TEXT NOT NULL DEFAULT 'other'",
  employee_id: 'INTEGER',
  employee_name: "TEXT DEFAULT ''",
  supplier_id: 'INTEGER',
  supplier_name: "TEXT DEFAULT ''",
  counterparty_name: "TEXT DEFAULT ''",
  created_by_id: 'INTEGER',
  created_by_name: "TEXT DEFAULT ''",
  note: "TEXT DEFAULT ''",
  created_at: 'TEXT NOT NULL',
  counterparty_type: "TEXT DEFAULT ''",
  counterparty_id: 'INTEGER',
  authorized_by_id: 'INTEGER',
  authorized_by_name: "TEXT DEFAULT ''",
  /** Whose cash went this way because its own register was closed by then (`settlingCash`). */
  sale_id: 'INTEGER REFERENCES sales(id)',
})

/**
 * UNIQUE on product_id leaves room for one alert per product. When product 7 runs low, is
 * replenished and runs low again, the same row has to be reopened and its times reset, because a
 * second insert would fail. There is no variant column, so an alert speaks for the product as a
 * whole. threshold and current_stock are copies that have to be rewritten when the product
 * changes.
 */
export const stockAlerts = table('stock_alerts', {
  id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
  product_id: 'INTEGER NOT NULL UNIQUE REFERENCES products(id) ON DELETE CASCADE',
  threshold: 'REAL NOT NULL DEFAULT 0',
  current_stock: 'REAL NOT NULL DEFAULT 0',
  unit: "TEXT DEFAULT 'UN'",
  status: "TEXT NOT NULL DEFAULT 'open'",
  seen_at: 'TEXT',
  seen_by: 'INTEGER',
  replenished_at: 'TEXT',
  created_at: 'TEXT NOT NULL',
  updated_at: 'TEXT NOT NULL',
})

/**
 * The outbox index serves a query for sync_eligible = 1 AND synced_at IS NULL: both parts are
 * fixed, so the rows come out in id order without a sort, oldest first. A row inserted without
 * naming sync_eligible counts as eligible, so a movement that must stay local has to set 0. The
 * index on sync_key is not unique: it makes finding a key fast but does not stop the same key from
 * being stored twice.
 */
export const stockAdjustments = table(
  'stock_adjustments',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    product_id: 'INTEGER NOT NULL REFERENCES products(id)',
    variant_id: 'INTEGER',
    quantity: 'REAL NOT NULL DEFAULT 0',
    previous_stock: 'REAL NOT NULL DEFAULT 0',
    new_stock: 'REAL NOT NULL DEFAULT 0',
    reason: "TEXT DEFAULT ''",
    user_id: 'INTEGER',
    created_at: 'TEXT NOT NULL',
    sync_key: "TEXT DEFAULT ''",
    sync_eligible: 'INTEGER NOT NULL DEFAULT 1',
    synced_at: 'TEXT',
    sync_attempts: 'INTEGER NOT NULL DEFAULT 0',
  },
  {
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_stock_adjustments_sync_outbox ON stock_adjustments (sync_eligible,synced_at,id)',
      // Most movements have none: whoever looks for one asks for `sync_key <> ''` besides.
      "CREATE INDEX IF NOT EXISTS idx_stock_adjustments_sync_key ON stock_adjustments (sync_key) WHERE sync_key <> ''",
    ],
  },
)

/** Products that were counted in packages, and are counted by what is in them since. */
export const openedProducts = table(
  'opened_products',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    product_id: 'INTEGER NOT NULL',
    factor: 'REAL NOT NULL',
    /** The last lines that speak of packages. */
    last_sale: 'INTEGER NOT NULL',
    last_consumption: 'INTEGER NOT NULL',
    last_waste: 'INTEGER NOT NULL',
    last_return: 'INTEGER NOT NULL',
    created_at: 'TEXT NOT NULL',
  },
  { indexes: ['CREATE INDEX IF NOT EXISTS idx_opened_products ON opened_products (product_id)'] },
)

/**
 * Goods that a counted shelf lacked because they had left before their sale. The document that will charge them is named as
 * "mesa:5"; what its sale takes of them is put back once.
 */
export const countedAway = table(
  'stock_counted_away',
  {
    document: 'TEXT NOT NULL',
    product_id: 'INTEGER NOT NULL REFERENCES products(id) ON DELETE CASCADE',
    variant_id: 'INTEGER NOT NULL DEFAULT 0',
    quantity: 'REAL NOT NULL',
  },
  { unique: ['document', 'product_id', 'variant_id'] },
)

/** When somebody last counted a shelf; a whole product's has size 0. Every till hears of it with the Host's copy. */
export const shelfCounts = table(
  'shelf_counts',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    product_id: 'INTEGER NOT NULL REFERENCES products(id) ON DELETE CASCADE',
    variant_id: 'INTEGER NOT NULL DEFAULT 0',
    counted_at: 'TEXT NOT NULL',
  },
  { unique: ['product_id', 'variant_id'] },
)

/**
 * The caller brings request_id, and the primary key lets one insert with it succeed; a repeat
 * collides and can be answered from result_json. entries_hash tells a true repeat from the same id
 * sent with other entries. A row starts as 'processing' with completed_at NULL, so finding it does
 * not yet mean that the work is done. The id must be given: in an ordinary SQLite table a text
 * primary key accepts NULL, and NULLs do not collide.
 */
export const stockBulkRequests = table('stock_bulk_requests', {
  request_id: 'TEXT PRIMARY KEY',
  operator_id: 'INTEGER REFERENCES users(id)',
  entries_hash: 'TEXT NOT NULL',
  status: "TEXT NOT NULL DEFAULT 'processing'",
  result_json: "TEXT DEFAULT ''",
  created_at: 'TEXT NOT NULL',
  completed_at: 'TEXT',
})

/**
 * A lot without an expiry date has '' there, and '' sorts before any date text. A search for
 * expiration_date up to some day therefore finds undated lots too unless it leaves '' out, and in
 * the index they come first within their product and status. quantity and available_quantity both
 * start at 0 and are stored apart, so an insert has to set both. variant_id is NULL for no
 * variant, while shelf counts use 0; COALESCE(variant_id, 0) brings the two together.
 */
export const productBatches = table(
  'product_batches',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    product_id: 'INTEGER NOT NULL REFERENCES products(id) ON DELETE CASCADE',
    supplier_id: 'INTEGER REFERENCES suppliers(id)',
    lot_code: "TEXT NOT NULL DEFAULT ''",
    purchase_date: "TEXT DEFAULT ''",
    expiration_date: "TEXT DEFAULT ''",
    quantity: 'REAL NOT NULL DEFAULT 0',
    available_quantity: 'REAL NOT NULL DEFAULT 0',
    cost: 'REAL NOT NULL DEFAULT 0',
    notes: "TEXT DEFAULT ''",
    status: "TEXT NOT NULL DEFAULT 'active'",
    source: "TEXT DEFAULT 'manual'",
    expiry_seen_at: 'TEXT',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
    variant_id: 'INTEGER',
  },
  {
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_product_batches_expiry ON product_batches (product_id,status,expiration_date)',
    ],
  },
)

/**
 * One sale line may draw on several lots: 5 units taken as 3 from one and 2 from another make two
 * rows. Deleting the sale line removes its rows here, but the foreign key puts nothing back into
 * available_quantity; that is the caller's work, and must come before the rows are gone. batch_id
 * has no cascade, so with foreign keys enforced a lot that a sale used cannot be deleted.
 */
export const saleItemBatches = table('sale_item_batches', {
  id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
  sale_item_id: 'INTEGER NOT NULL REFERENCES sale_items(id) ON DELETE CASCADE',
  batch_id: 'INTEGER NOT NULL REFERENCES product_batches(id)',
  quantity: 'REAL NOT NULL DEFAULT 0',
  created_at: 'TEXT NOT NULL',
})

/**
 * Asked and received quantities are kept apart, so a partial delivery fits in one row: 10
 * requested and 4 received leave 6 to come. Nothing makes a product unique on the list, so code
 * that wants a single open entry has to look for it first; the second index answers that by
 * product, variant and status. A missing variant is NULL, which = does not match: use IS or
 * COALESCE.
 */
export const purchaseListItems = table(
  'purchase_list_items',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    product_id: 'INTEGER NOT NULL REFERENCES products(id) ON DELETE CASCADE',
    supplier_id: 'INTEGER REFERENCES suppliers(id)',
    requested_quantity: 'REAL NOT NULL DEFAULT 1',
    received_quantity: 'REAL NOT NULL DEFAULT 0',
    unit_cost: 'REAL NOT NULL DEFAULT 0',
    note: "TEXT DEFAULT ''",
    status: "TEXT NOT NULL DEFAULT 'open'",
    source: "TEXT DEFAULT 'manual'",
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
    variant_id: 'INTEGER',
  },
  {
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_purchase_list_status ON purchase_list_items (status,product_id)',
      'CREATE INDEX IF NOT EXISTS idx_purchase_variant500 ON purchase_list_items (product_id,variant_id,status)',
    ],
  },
)

/**
 * Purchases, invoices, lots and list items point here without an ON DELETE action, so with foreign
 * keys enforced a supplier in use cannot be removed as a row; deleted_at marks it instead. It is
 * NULL for a supplier that was not deleted, unlike the users table, where the default is ''.
 * active is a separate flag, so a filter on one does not cover the other.
 */
export const suppliers = table('suppliers', {
  id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
  name: 'TEXT NOT NULL',
  document: "TEXT DEFAULT ''",
  phone: "TEXT DEFAULT ''",
  email: "TEXT DEFAULT ''",
  contact_name: "TEXT DEFAULT ''",
  address: "TEXT DEFAULT ''",
  note: "TEXT DEFAULT ''",
  active: 'INTEGER NOT NULL DEFAULT 1',
  created_at: 'TEXT NOT NULL',
  updated_at: 'TEXT NOT NULL',
  corporate_name: "TEXT DEFAULT ''",
  state_registration: "TEXT DEFAULT ''",
  municipal_registration: "TEXT DEFAULT ''",
  whatsapp: "TEXT DEFAULT ''",
  zip_code: "TEXT DEFAULT ''",
  number: "TEXT DEFAULT ''",
  complement: "TEXT DEFAULT ''",
  neighborhood: "TEXT DEFAULT ''",
  city: "TEXT DEFAULT ''",
  state: "TEXT DEFAULT ''",
  payment_terms: "TEXT DEFAULT ''",
  bank_info: "TEXT DEFAULT ''",
  pix_key: "TEXT DEFAULT ''",
  category: "TEXT DEFAULT ''",
  website: "TEXT DEFAULT ''",
  catalog_url: "TEXT DEFAULT ''",
  catalog_path: "TEXT DEFAULT ''",
  deleted_at: 'TEXT',
})

/**
 * A supplier and a product meet in one row, so a later purchase updates cost and code there
 * instead of adding a line. The code index stores the trimmed text and ignores ASCII case: ' ab12
 * ' and 'AB12' are the same entry. SQLite uses it when the query writes the same
 * trim(supplier_code) with NOCASE. It is not unique, so one code may lead to several products of a
 * supplier, and blank codes are in it too.
 */
export const supplierProducts = table(
  'supplier_products',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    supplier_id: 'INTEGER NOT NULL REFERENCES suppliers(id) ON DELETE CASCADE',
    product_id: 'INTEGER NOT NULL REFERENCES products(id) ON DELETE CASCADE',
    supplier_code: "TEXT DEFAULT ''",
    unit_cost: 'REAL NOT NULL DEFAULT 0',
    min_order_quantity: 'REAL NOT NULL DEFAULT 1',
    last_purchase_at: 'TEXT',
    note: "TEXT DEFAULT ''",
    active: 'INTEGER NOT NULL DEFAULT 1',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
  },
  {
    unique: ['supplier_id', 'product_id'],
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_supplier_products_code ON supplier_products (supplier_id,trim(supplier_code) COLLATE NOCASE)',
    ],
  },
)

/**
 * The second index belongs to accounts, not to this table: SQLite refuses an index on a table that
 * is missing, so accounts and its purchase_id must exist before it is created. It leaves out
 * accounts without a purchase, yet a search for purchase_id = ? can still use it, as equality
 * rules out NULL. access_key may be '' on many purchases and its index is not unique, so looking
 * for a duplicate has to skip blanks and be done by the caller.
 */
export const purchases = table(
  'purchases',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    supplier_id: 'INTEGER REFERENCES suppliers(id)',
    invoice_number: "TEXT DEFAULT ''",
    invoice_series: "TEXT DEFAULT ''",
    access_key: "TEXT DEFAULT ''",
    issue_date: "TEXT DEFAULT ''",
    entry_date: 'TEXT NOT NULL',
    subtotal: 'REAL NOT NULL DEFAULT 0',
    discount: 'REAL NOT NULL DEFAULT 0',
    freight: 'REAL NOT NULL DEFAULT 0',
    taxes: 'REAL NOT NULL DEFAULT 0',
    total: 'REAL NOT NULL DEFAULT 0',
    installments: 'INTEGER NOT NULL DEFAULT 1',
    first_due_date: "TEXT DEFAULT ''",
    payment_terms: "TEXT DEFAULT ''",
    status: "TEXT NOT NULL DEFAULT 'received'",
    xml_path: "TEXT DEFAULT ''",
    notes: "TEXT DEFAULT ''",
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
    photo_pages_json: "TEXT NOT NULL DEFAULT '[]'",
    photo_import_key: "TEXT NOT NULL DEFAULT ''",
    supplier_created: 'INTEGER NOT NULL DEFAULT 0',
    supplier_effects_json: "TEXT NOT NULL DEFAULT '{}'",
  },
  {
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_purchases_access_key ON purchases (access_key)',
      'CREATE INDEX IF NOT EXISTS idx_accounts_purchase ON accounts (purchase_id) WHERE purchase_id IS NOT NULL',
    ],
  },
)

/**
 * product_id may be NULL, so an invoice line can be kept before it is matched to a product;
 * description is required and keeps it readable meanwhile. stock_before and stock_after are NULL
 * when no level was recorded, which differs from a level of 0. stock_applied_quantity is held
 * apart from quantity, since a line with update_stock 0 need not move any stock. The purchase
 * reference does not cascade: lines have to be deleted before their purchase.
 */
export const purchaseItems = table(
  'purchase_items',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    purchase_id: 'INTEGER NOT NULL REFERENCES purchases(id)',
    product_id: 'INTEGER REFERENCES products(id)',
    variant_id: 'INTEGER',
    description: 'TEXT NOT NULL',
    barcode: "TEXT DEFAULT ''",
    source_item_number: 'INTEGER',
    supplier_product_code: "TEXT DEFAULT ''",
    ncm: "TEXT DEFAULT ''",
    cest: "TEXT DEFAULT ''",
    cfop: "TEXT DEFAULT ''",
    origin: "TEXT DEFAULT ''",
    cst: "TEXT DEFAULT ''",
    csosn: "TEXT DEFAULT ''",
    tax_rate: 'REAL NOT NULL DEFAULT 0',
    fiscal_data_json: "TEXT DEFAULT '{}'",
    unit: "TEXT DEFAULT 'UN'",
    quantity: 'REAL NOT NULL DEFAULT 0',
    unit_cost: 'REAL NOT NULL DEFAULT 0',
    commercial_unit_cost: 'REAL NOT NULL DEFAULT 0',
    official_line_total: 'REAL NOT NULL DEFAULT 0',
    original_unit_cost: 'REAL NOT NULL DEFAULT 0',
    cost_adjustment_percent: 'REAL NOT NULL DEFAULT 0',
    internal_cost_adjusted: 'INTEGER NOT NULL DEFAULT 0',
    total: 'REAL NOT NULL DEFAULT 0',
    update_stock: 'INTEGER NOT NULL DEFAULT 1',
    stock_applied_quantity: 'REAL NOT NULL DEFAULT 0',
    stock_before: 'REAL',
    stock_after: 'REAL',
    link_updated_at: "TEXT DEFAULT ''",
  },
  {
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_purchase_items_purchase ON purchase_items (purchase_id)',
      'CREATE INDEX IF NOT EXISTS idx_purchase_items_product ON purchase_items (product_id)',
    ],
  },
)

/** Balances below zero that an invoice has put right: each once. */
export const purchaseStockCorrections = table(
  'purchase_stock_corrections458',
  {
    purchase_id: 'INTEGER NOT NULL REFERENCES purchases(id) ON DELETE CASCADE',
    product_id: 'INTEGER NOT NULL',
    variant_id: 'INTEGER NOT NULL DEFAULT 0',
    quantity: 'REAL NOT NULL',
    created_at: 'TEXT NOT NULL',
  },
  { unique: ['purchase_id', 'product_id', 'variant_id'] },
)

/**
 * Both ids are required and there is no status, so a row can be written once purchase and invoice
 * exist, unlike a bulk stock request, which is entered while still in progress. A repeated
 * request_id then leads back to those ids, and payload_hash shows whether the content was the
 * same. The ids have no foreign keys, so a row may outlive the purchase it names.
 */
export const purchaseWriteRequests = table('purchase_write_requests532', {
  request_id: 'TEXT PRIMARY KEY',
  payload_hash: 'TEXT NOT NULL',
  purchase_id: 'INTEGER NOT NULL',
  invoice_id: 'INTEGER NOT NULL',
  created_at: 'TEXT NOT NULL',
})

/**
 * The unique index lets many invoices have a blank import_code but refuses the same filled one
 * twice; an upsert on import_code must repeat its WHERE condition to match it. The condition trims
 * but the stored key does not, so 'A1' and ' A1' count as different codes. In the listing index an
 * issue_date of '' becomes NULL and gives way to created_at; a query has to sort by that same
 * expression to use it, with id settling ties.
 */
export const purchaseInvoices = table(
  'purchase_invoices',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    supplier_id: 'INTEGER REFERENCES suppliers(id)',
    purchase_id: 'INTEGER REFERENCES purchases(id)',
    access_key: "TEXT DEFAULT ''",
    import_code: "TEXT NOT NULL DEFAULT ''",
    imported_at: "TEXT DEFAULT ''",
    model: "TEXT DEFAULT '55'",
    number: "TEXT DEFAULT ''",
    series: "TEXT DEFAULT ''",
    issue_date: "TEXT DEFAULT ''",
    issuer_document: "TEXT DEFAULT ''",
    issuer_name: "TEXT DEFAULT ''",
    total: 'REAL NOT NULL DEFAULT 0',
    status: "TEXT NOT NULL DEFAULT 'imported'",
    xml_content: "TEXT DEFAULT ''",
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
  },
  {
    indexes: [
      `CREATE UNIQUE INDEX idx_purchase_invoices_import_code ON purchase_invoices (import_code) WHERE trim(COALESCE(import_code,''))<>''`,
      'CREATE INDEX IF NOT EXISTS idx_purchase_invoices_imported_at ON purchase_invoices (imported_at,id)',
      'CREATE INDEX IF NOT EXISTS idx_purchase_invoices_access_key ON purchase_invoices (access_key)',
      'CREATE INDEX IF NOT EXISTS idx_purchase_invoices_purchase ON purchase_invoices (purchase_id)',
      // The dates behind the XML: with them a list needs no file's text.
      `CREATE INDEX IF NOT EXISTS idx_purchase_invoices_listed ON purchase_invoices
         (COALESCE(NULLIF(issue_date,''),created_at) DESC,id DESC,COALESCE(NULLIF(imported_at,''),created_at),supplier_id,status)`,
    ],
  },
)

/**
 * An invoice that names a product on two lines still gets one link, so writing links has to
 * tolerate the pair being there already. purchase_id is required here though an invoice itself may
 * lack one: the purchase must be stored before its links. Deleting either the invoice or the
 * purchase removes them, whereas a linked product cannot be deleted while foreign keys are
 * enforced. The product index runs newest first, which suits a product's purchase history.
 */
export const purchaseInvoiceProductLinks = table(
  'purchase_invoice_product_links',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    purchase_invoice_id: 'INTEGER NOT NULL REFERENCES purchase_invoices(id) ON DELETE CASCADE',
    purchase_id: 'INTEGER NOT NULL REFERENCES purchases(id) ON DELETE CASCADE',
    product_id: 'INTEGER NOT NULL REFERENCES products(id)',
    effect: "TEXT NOT NULL DEFAULT 'updated'",
    linked_at: 'TEXT NOT NULL',
    source_access_key: "TEXT DEFAULT ''",
    source_number: "TEXT DEFAULT ''",
  },
  {
    unique: ['purchase_invoice_id', 'product_id'],
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_purchase_invoice_product_links_product ON purchase_invoice_product_links (product_id,linked_at DESC)',
      'CREATE INDEX IF NOT EXISTS idx_purchase_invoice_product_links_invoice ON purchase_invoice_product_links (purchase_invoice_id,product_id)',
      'CREATE INDEX IF NOT EXISTS idx_purchase_invoice_product_links_date ON purchase_invoice_product_links (linked_at)',
    ],
  },
)

/**
 * Cancelling is recorded in status and the cancelled columns; deleting the row instead would take
 * its items along by cascade. A cancelled entry keeps its reference, so that text cannot be used
 * again. The totals are stored and no constraint ties them to the items, so whatever changes an
 * item has to rewrite them too. subject_id has no foreign key and has to be read together with
 * subject_type, as the first index does.
 */
export const internalConsumptions = table(
  'internal_consumptions',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    reference: 'TEXT NOT NULL UNIQUE',
    subject_type: "TEXT NOT NULL DEFAULT 'other'",
    subject_id: 'INTEGER',
    subject_name: 'TEXT NOT NULL',
    notes: "TEXT DEFAULT ''",
    consumption_at: 'TEXT NOT NULL',
    created_by_user_id: 'INTEGER',
    created_by_name: "TEXT DEFAULT ''",
    total_cost: 'REAL NOT NULL DEFAULT 0',
    total_quantity: 'REAL NOT NULL DEFAULT 0',
    status: "TEXT NOT NULL DEFAULT 'active'",
    cancelled_at: 'TEXT',
    cancelled_by_user_id: 'INTEGER',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
  },
  {
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_internal_consumptions_subject ON internal_consumptions (subject_type, subject_id, consumption_at)',
      'CREATE INDEX IF NOT EXISTS idx_internal_consumptions_date ON internal_consumptions (consumption_at, status)',
    ],
  },
)

/**
 * Name, unit, cost and variant details are copied in, so the entry keeps what was true when it was
 * written, even after the product is renamed or repriced. The stock levels default to 0 here, not
 * to NULL as on purchase lines, so a 0 does not show whether a level was recorded. Removing the
 * parent deletes these rows without returning goods to stock; that has to be done from them
 * beforehand.
 */
export const internalConsumptionItems = table(
  'internal_consumption_items',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    consumption_id: 'INTEGER NOT NULL REFERENCES internal_consumptions(id) ON DELETE CASCADE',
    product_id: 'INTEGER REFERENCES products(id)',
    product_name: 'TEXT NOT NULL',
    quantity: 'REAL NOT NULL',
    unit: "TEXT DEFAULT 'UN'",
    unit_cost: 'REAL NOT NULL DEFAULT 0',
    stock_before: 'REAL NOT NULL DEFAULT 0',
    stock_after: 'REAL NOT NULL DEFAULT 0',
    created_at: 'TEXT NOT NULL',
    stock_detail_json: "TEXT DEFAULT '[]'",
    variant_id: 'INTEGER',
    variant_name: "TEXT DEFAULT ''",
    variant_sku: "TEXT DEFAULT ''",
    variant_barcode: "TEXT DEFAULT ''",
  },
  {
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_internal_consumption_items_parent ON internal_consumption_items (consumption_id)',
    ],
  },
)
