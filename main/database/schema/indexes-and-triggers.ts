/** Indexes for the joins that many screens share. */
export const operationsIndexes = (
  [
    ['credit_installments', 'account_id', 'account'],
    ['supplier_products', 'product_id, active', 'product'],
    ['product_variants', 'product_id, active', 'product'],
    ['sale_payments', 'sale_id', 'sale'],
    ['sales', 'cash_session_id, status', 'cash'],
    ['cash_movements', 'cash_session_id, type', 'session'],
    ['credit_sales', 'sale_id, status', 'sale'],
    ['credit_installments', 'credit_sale_id, status', 'credit'],
    ['stock_adjustments', 'product_id, id', 'product'],
    ['accounts', 'supplier_id, type, status', 'supplier'],
    ['cash_movements', 'created_at', 'time'],
    ['cash_sessions', 'opened_at', 'opened'],
    ['cash_sessions', 'closed_at', 'closed'],
    ['stock_adjustments', 'created_at', 'time'],
  ] as const
).map(([table, columns, name]) => `CREATE INDEX IF NOT EXISTS idx_${table}_${name}_490 ON ${table} (${columns})`)

const origin = (column: string, setting: string) =>
  `${column} = COALESCE(NULLIF(NEW.${column}, ''), (SELECT value FROM settings WHERE key = '${setting}'), '')`

export const triggers = {
  trg_products_natural_sort_insert: `AFTER INSERT ON products BEGIN
     UPDATE products SET natural_sort_key = pdv_natural_key(NEW.name) WHERE id = NEW.id;
   END`,
  trg_products_natural_sort_name: `AFTER UPDATE OF name ON products BEGIN
     UPDATE products SET natural_sort_key = pdv_natural_key(NEW.name) WHERE id = NEW.id;
   END`,
  // A sale stored without its origin was made here.
  trg_sales_origin_device_r2065: `AFTER INSERT ON sales
   WHEN COALESCE(NEW.origin_device_fingerprint, '') = '' OR COALESCE(NEW.origin_hardware_hash, '') = '' BEGIN
     UPDATE sales SET
       ${origin('origin_device_fingerprint', 'device_fingerprint')},
       ${origin('origin_hardware_hash', 'device_hardware_hash')},
       ${origin('origin_device_name', 'device_name')},
       ${origin('origin_register_code', 'device_register_code')}
     WHERE id = NEW.id;
   END`,
  // A confirmation of the cloud speaks about the sale as it was sent. Whoever changes one empties `synced_at`; that the
  // change can be told from what was sent is seen to here, also within the same millisecond.
  trg_sales_changed: `AFTER UPDATE OF synced_at ON sales
   WHEN COALESCE(NEW.synced_at, '') = '' AND COALESCE(NEW.updated_at, '') <= COALESCE(OLD.updated_at, '') BEGIN
     UPDATE sales SET updated_at = strftime('%Y-%m-%dT%H:%M:%fZ', COALESCE(NULLIF(OLD.updated_at, ''), 'now'), '+0.001 seconds')
     WHERE id = NEW.id;
   END`,
}
