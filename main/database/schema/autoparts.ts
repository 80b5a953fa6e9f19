/** What a shop for car parts knows besides its goods: vehicles, what fits them, and the workshop. */

import { table } from './table'
import { vehicleText } from './vehicle-text'

/**
 * The unique index covers only rows whose source is 'fipe': there, a second row with the same
 * type, brand, model and year ids is refused, while vehicles entered by hand, whose ids stay
 * blank, may stand side by side. The list index holds active vehicles only, so SQLite can use it
 * only for queries that ask for active = 1, and its last column only where they contain the same
 * expression as vehicleText. fipe_value is text, so it must be converted before it is compared or
 * summed as an amount.
 */
export const partVehicles = table(
  'autoparts_vehicles',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    vehicle_type: "TEXT NOT NULL DEFAULT 'car'",
    make: "TEXT NOT NULL DEFAULT ''",
    model: "TEXT NOT NULL DEFAULT ''",
    version: "TEXT NOT NULL DEFAULT ''",
    year_start: 'INTEGER NOT NULL DEFAULT 0',
    year_end: 'INTEGER NOT NULL DEFAULT 0',
    engine: "TEXT NOT NULL DEFAULT ''",
    fuel: "TEXT NOT NULL DEFAULT ''",
    source: "TEXT NOT NULL DEFAULT 'manual'",
    source_brand_id: "TEXT NOT NULL DEFAULT ''",
    source_model_id: "TEXT NOT NULL DEFAULT ''",
    source_year_id: "TEXT NOT NULL DEFAULT ''",
    active: 'INTEGER NOT NULL DEFAULT 1',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
    fipe_code: "TEXT DEFAULT ''",
    fipe_value: "TEXT DEFAULT ''",
    reference_month: "TEXT DEFAULT ''",
    transmission: "TEXT DEFAULT ''",
    doors: 'INTEGER NOT NULL DEFAULT 0',
    traction: "TEXT DEFAULT ''",
    chassis_start: "TEXT DEFAULT ''",
    chassis_end: "TEXT DEFAULT ''",
    features_json: "TEXT NOT NULL DEFAULT '[]'",
    notes: "TEXT DEFAULT ''",
  },
  {
    indexes: [
      "CREATE UNIQUE INDEX idx_autoparts_vehicle_source ON autoparts_vehicles (vehicle_type, source, source_brand_id, source_model_id, source_year_id) WHERE source = 'fipe'",
      'CREATE INDEX IF NOT EXISTS idx_autoparts_vehicle_search ON autoparts_vehicles (vehicle_type, make, model, year_start, year_end, active)',
      // In the order of every list: a page of it is found without reading the vehicles themselves.
      `CREATE INDEX IF NOT EXISTS idx_autoparts_vehicle_list ON autoparts_vehicles (make, model, year_start, version, id, vehicle_type, ${vehicleText}) WHERE active = 1`,
    ],
  },
)

/**
 * Product and vehicle are unique as a pair, so a part that fits one vehicle in two positions has
 * to say so in a single row. The pair starts with the product and serves the question what a part
 * fits; the extra index starts with the vehicle and serves the reverse. A fitment goes when either
 * side is deleted, provided the connection enforces foreign keys, as for all references below.
 */
export const partFitments = table(
  'autoparts_product_fitments',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    product_id: 'INTEGER NOT NULL REFERENCES products(id) ON DELETE CASCADE',
    vehicle_id: 'INTEGER NOT NULL REFERENCES autoparts_vehicles(id) ON DELETE CASCADE',
    position: "TEXT NOT NULL DEFAULT ''",
    notes: "TEXT NOT NULL DEFAULT ''",
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
    engine: "TEXT DEFAULT ''",
    fuel: "TEXT DEFAULT ''",
    transmission: "TEXT DEFAULT ''",
    doors: 'INTEGER NOT NULL DEFAULT 0',
    traction: "TEXT DEFAULT ''",
    chassis_start: "TEXT DEFAULT ''",
    chassis_end: "TEXT DEFAULT ''",
    features_json: "TEXT NOT NULL DEFAULT '[]'",
    restrictions: "TEXT DEFAULT ''",
    compatibility_status: "TEXT NOT NULL DEFAULT 'confirmed'",
  },
  {
    unique: ['product_id', 'vehicle_id'],
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_autoparts_fitment_vehicle ON autoparts_product_fitments (vehicle_id, product_id)',
    ],
  },
)

/**
 * The sale's id is the primary key, so a sale has at most one vehicle, and saving it again must
 * update the row instead of adding one. vehicle_id is deliberately plain here in its effect:
 * without a reference, a catalog vehicle can be deleted while the sale keeps its number, and the
 * copied make, model and year still tell which car it was. The catalog has a range of years, this
 * row a single one.
 */
export const saleVehicles = table('autoparts_sale_context', {
  sale_id: 'INTEGER PRIMARY KEY REFERENCES sales(id) ON DELETE CASCADE',
  vehicle_id: 'INTEGER',
  vehicle_type: "TEXT NOT NULL DEFAULT ''",
  make: "TEXT NOT NULL DEFAULT ''",
  model: "TEXT NOT NULL DEFAULT ''",
  version: "TEXT NOT NULL DEFAULT ''",
  year: 'INTEGER NOT NULL DEFAULT 0',
  engine: "TEXT NOT NULL DEFAULT ''",
  fuel: "TEXT NOT NULL DEFAULT ''",
  plate: "TEXT NOT NULL DEFAULT ''",
  vin: "TEXT NOT NULL DEFAULT ''",
  mileage: 'INTEGER NOT NULL DEFAULT 0',
  notes: "TEXT NOT NULL DEFAULT ''",
  description: "TEXT NOT NULL DEFAULT ''",
  created_at: 'TEXT NOT NULL',
  updated_at: 'TEXT NOT NULL',
})

/**
 * Apart from its key, this table has the same columns as the one for sales, with the same
 * defaults. A column added to one is needed in the other if the two are to go on holding the same
 * facts. The row is deleted with its quote.
 */
export const quoteVehicles = table('autoparts_quote_context', {
  quote_id: 'INTEGER PRIMARY KEY REFERENCES service_quotes(id) ON DELETE CASCADE',
  vehicle_id: 'INTEGER',
  vehicle_type: "TEXT NOT NULL DEFAULT ''",
  make: "TEXT NOT NULL DEFAULT ''",
  model: "TEXT NOT NULL DEFAULT ''",
  version: "TEXT NOT NULL DEFAULT ''",
  year: 'INTEGER NOT NULL DEFAULT 0',
  engine: "TEXT NOT NULL DEFAULT ''",
  fuel: "TEXT NOT NULL DEFAULT ''",
  plate: "TEXT NOT NULL DEFAULT ''",
  vin: "TEXT NOT NULL DEFAULT ''",
  mileage: 'INTEGER NOT NULL DEFAULT 0',
  notes: "TEXT NOT NULL DEFAULT ''",
  description: "TEXT NOT NULL DEFAULT ''",
  created_at: 'TEXT NOT NULL',
  updated_at: 'TEXT NOT NULL',
})

/**
 * One row for each type of vehicle, overwritten as its state changes, not a history. NOT NULL is
 * spelled out because SQLite otherwise accepts NULL in a primary key that is text. synced_at may
 * be NULL while updated_at may not, so a row can record a state or an error before there is any
 * date of a sync.
 */
export const vehicleCatalogs = table('autoparts_catalog_sync', {
  vehicle_type: 'TEXT NOT NULL PRIMARY KEY',
  source: "TEXT NOT NULL DEFAULT 'fipe'",
  status: "TEXT NOT NULL DEFAULT 'idle'",
  brand_count: 'INTEGER NOT NULL DEFAULT 0',
  model_count: 'INTEGER NOT NULL DEFAULT 0',
  last_error: "TEXT NOT NULL DEFAULT ''",
  synced_at: 'TEXT',
  updated_at: 'TEXT NOT NULL',
})

/**
 * A relation has a direction: product 5 with related product 8 is another row than 8 with 5, and
 * the index helps only from the side of product_id. The type belongs to the unique key, so the
 * same two products may be related in several ways. An inactive row still occupies its key; adding
 * the same relation again therefore means making that row active, as an insert would be refused.
 */
export const partRelations = table(
  'autoparts_product_relations',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    product_id: 'INTEGER NOT NULL REFERENCES products(id) ON DELETE CASCADE',
    related_product_id: 'INTEGER NOT NULL REFERENCES products(id) ON DELETE CASCADE',
    relation_type: "TEXT NOT NULL DEFAULT 'equivalent'",
    quantity: 'REAL NOT NULL DEFAULT 1',
    notes: "TEXT NOT NULL DEFAULT ''",
    active: 'INTEGER NOT NULL DEFAULT 1',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
  },
  {
    unique: ['product_id', 'related_product_id', 'relation_type'],
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_autoparts_relations_product ON autoparts_product_relations (product_id, relation_type, active)',
    ],
  },
)

/**
 * A product may have any number of places, and no rule makes their names unique, so a place is
 * told apart by its id alone. A row given only a product and its dates lands in the main store and
 * warehouse with a stock of 0. Quantities are REAL to allow parts of a unit, such as 1.5. Reserved
 * stock is a column of its own, and nothing in the table takes it off the stock.
 */
export const partLocations = table(
  'autoparts_stock_locations',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    product_id: 'INTEGER NOT NULL REFERENCES products(id) ON DELETE CASCADE',
    company_name: "TEXT NOT NULL DEFAULT ''",
    store_name: "TEXT NOT NULL DEFAULT 'Loja principal'",
    warehouse: "TEXT NOT NULL DEFAULT 'Depósito principal'",
    aisle: "TEXT NOT NULL DEFAULT ''",
    shelf: "TEXT NOT NULL DEFAULT ''",
    bin_location: "TEXT NOT NULL DEFAULT ''",
    stock: 'REAL NOT NULL DEFAULT 0',
    reserved_stock: 'REAL NOT NULL DEFAULT 0',
    min_stock: 'REAL NOT NULL DEFAULT 0',
    max_stock: 'REAL NOT NULL DEFAULT 0',
    active: 'INTEGER NOT NULL DEFAULT 1',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
  },
  {
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_autoparts_stock_locations_product ON autoparts_stock_locations (product_id, active)',
    ],
  },
)

/**
 * catalog_vehicle_id may be NULL, so a car that the catalog lacks can still be recorded by its own
 * make, model and years. Where it is set, it has no cascade, and the catalog vehicle cannot be
 * deleted while a customer's car points to it. The index on the plate is not unique: the same
 * plate may stand under two customers, for instance when a car has changed hands. Vehicles go with
 * their customer, unless a work order or a warranty still refers to one, which makes the deletion
 * fail.
 */
export const customerVehicles = table(
  'autoparts_customer_vehicles',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    customer_id: 'INTEGER NOT NULL REFERENCES customers(id) ON DELETE CASCADE',
    catalog_vehicle_id: 'INTEGER REFERENCES autoparts_vehicles(id)',
    vehicle_type: "TEXT NOT NULL DEFAULT 'car'",
    plate: "TEXT NOT NULL DEFAULT ''",
    renavam: "TEXT NOT NULL DEFAULT ''",
    vin: "TEXT NOT NULL DEFAULT ''",
    make: "TEXT NOT NULL DEFAULT ''",
    model: "TEXT NOT NULL DEFAULT ''",
    version: "TEXT NOT NULL DEFAULT ''",
    manufacture_year: 'INTEGER NOT NULL DEFAULT 0',
    model_year: 'INTEGER NOT NULL DEFAULT 0',
    engine: "TEXT NOT NULL DEFAULT ''",
    fuel: "TEXT NOT NULL DEFAULT ''",
    transmission: "TEXT NOT NULL DEFAULT ''",
    mileage: 'INTEGER NOT NULL DEFAULT 0',
    color: "TEXT NOT NULL DEFAULT ''",
    notes: "TEXT NOT NULL DEFAULT ''",
    active: 'INTEGER NOT NULL DEFAULT 1',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
    photo_path: "TEXT NOT NULL DEFAULT ''",
  },
  {
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_autoparts_customer_vehicle_customer ON autoparts_customer_vehicles (customer_id, active)',
      'CREATE INDEX IF NOT EXISTS idx_autoparts_customer_vehicle_plate ON autoparts_customer_vehicles (plate, active)',
    ],
  },
)

/**
 * Customer and vehicle may both be NULL, with name, phone, plate and description kept as text in
 * the order itself, so an order can be opened for someone who is not registered and reads the same
 * after the customer's record changes. Emptiness has two forms: scheduled_at and next_service_date
 * are '' when not set, but customer_approved_at, quote_id and sale_id are NULL, and a query must
 * test each in its own way. The JSON columns start as '[]', which parses to an empty list. The
 * index serves orders of one status by date.
 */
export const workshopOrders = table(
  'autoparts_work_orders',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    order_number: 'TEXT NOT NULL UNIQUE',
    customer_id: 'INTEGER REFERENCES customers(id)',
    customer_vehicle_id: 'INTEGER REFERENCES autoparts_customer_vehicles(id)',
    customer_name: "TEXT NOT NULL DEFAULT ''",
    customer_phone: "TEXT NOT NULL DEFAULT ''",
    vehicle_description: "TEXT NOT NULL DEFAULT ''",
    plate: "TEXT NOT NULL DEFAULT ''",
    mileage: 'INTEGER NOT NULL DEFAULT 0',
    fuel_level: "TEXT NOT NULL DEFAULT ''",
    reported_issue: "TEXT NOT NULL DEFAULT ''",
    diagnosis: "TEXT NOT NULL DEFAULT ''",
    checklist_json: "TEXT NOT NULL DEFAULT '[]'",
    photos_json: "TEXT NOT NULL DEFAULT '[]'",
    items_json: "TEXT NOT NULL DEFAULT '[]'",
    mechanic_id: 'INTEGER',
    mechanic_name: "TEXT NOT NULL DEFAULT ''",
    commission_percent: 'REAL NOT NULL DEFAULT 0',
    workshop_box: "TEXT NOT NULL DEFAULT ''",
    scheduled_at: "TEXT NOT NULL DEFAULT ''",
    estimated_minutes: 'INTEGER NOT NULL DEFAULT 0',
    actual_minutes: 'INTEGER NOT NULL DEFAULT 0',
    next_service_date: "TEXT NOT NULL DEFAULT ''",
    next_service_mileage: 'INTEGER NOT NULL DEFAULT 0',
    service_warranty_days: 'INTEGER NOT NULL DEFAULT 0',
    quote_id: 'INTEGER REFERENCES service_quotes(id)',
    sale_id: 'INTEGER REFERENCES sales(id)',
    subtotal: 'REAL NOT NULL DEFAULT 0',
    discount: 'REAL NOT NULL DEFAULT 0',
    total: 'REAL NOT NULL DEFAULT 0',
    status: "TEXT NOT NULL DEFAULT 'checkin'",
    customer_approved_at: 'TEXT',
    notes: "TEXT NOT NULL DEFAULT ''",
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
  },
  {
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_autoparts_work_orders_status ON autoparts_work_orders (status, created_at)',
    ],
  },
)

/**
 * sale_id may be NULL because the sale can belong to another register, whose number then stands in
 * other_sale_number as text. None of the references cascades, so a sale, product, customer,
 * vehicle or supplier cannot be deleted while a warranty names it. return_to_stock is a flag and
 * stock_returned_at a moment; they are stored apart, and setting one does not set the other.
 * opened_at must be given on insert, closed_at may stay NULL.
 */
export const partWarranties = table(
  'autoparts_warranties',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    protocol: 'TEXT NOT NULL UNIQUE',
    sale_id: 'INTEGER REFERENCES sales(id)',
    product_id: 'INTEGER REFERENCES products(id)',
    customer_id: 'INTEGER REFERENCES customers(id)',
    customer_vehicle_id: 'INTEGER REFERENCES autoparts_customer_vehicles(id)',
    supplier_id: 'INTEGER REFERENCES suppliers(id)',
    quantity: 'REAL NOT NULL DEFAULT 1',
    defect_description: "TEXT NOT NULL DEFAULT ''",
    inspection_notes: "TEXT NOT NULL DEFAULT ''",
    photos_json: "TEXT NOT NULL DEFAULT '[]'",
    documents_json: "TEXT NOT NULL DEFAULT '[]'",
    resolution: "TEXT NOT NULL DEFAULT ''",
    status: "TEXT NOT NULL DEFAULT 'opened'",
    return_to_stock: 'INTEGER NOT NULL DEFAULT 0',
    exchange_blocked: 'INTEGER NOT NULL DEFAULT 0',
    block_reason: "TEXT NOT NULL DEFAULT ''",
    opened_at: 'TEXT NOT NULL',
    closed_at: 'TEXT',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
    stock_returned_at: 'TEXT',
    // Of a sale that another register made: its row is there.
    other_sale_number: "TEXT DEFAULT ''",
  },
  {
    indexes: ['CREATE INDEX IF NOT EXISTS idx_autoparts_warranties_status ON autoparts_warranties (status, opened_at)'],
  },
)

/**
 * The quantity before the count and the difference are stored, so a count can still be read after
 * the stock has moved on. The difference is an ordinary column that SQLite does not work out:
 * whoever writes a row must keep it in step with the two quantities. Without a location the count
 * is for the product alone. Neither reference cascades, so a product or place that was once
 * counted cannot be deleted while its counts remain.
 */
export const shelfCounts = table('autoparts_inventory_counts', {
  id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
  product_id: 'INTEGER NOT NULL REFERENCES products(id)',
  stock_location_id: 'INTEGER REFERENCES autoparts_stock_locations(id)',
  counted_quantity: 'REAL NOT NULL DEFAULT 0',
  previous_quantity: 'REAL NOT NULL DEFAULT 0',
  difference: 'REAL NOT NULL DEFAULT 0',
  source: "TEXT NOT NULL DEFAULT 'desktop'",
  reason: "TEXT NOT NULL DEFAULT ''",
  counted_by: "TEXT NOT NULL DEFAULT ''",
  counted_at: 'TEXT NOT NULL',
  created_at: 'TEXT NOT NULL',
})
