/** What a pet shop does for animals: its agenda, its guests, the plans that pay for services, and what was sold. */

import { table } from './table'

/**
 * Customer and pet are required, while product, professional and sale may be empty. The service's
 * and the professional's names stand beside their ids, so a row can say what was booked when an id
 * is empty. Times are text and compare as text: everything written to starts_at must share one
 * format that sorts by time, or the ranges over the first index go wrong. No index has a condition
 * on deleted_at, so they hold rows marked as deleted too.
 */
export const petAppointments = table(
  'petshop_appointments',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    appointment_number: 'TEXT NOT NULL UNIQUE',
    customer_id: 'INTEGER NOT NULL REFERENCES customers(id)',
    pet_id: 'INTEGER NOT NULL REFERENCES customer_pets(id)',
    product_id: 'INTEGER REFERENCES products(id)',
    professional_id: 'INTEGER REFERENCES users(id)',
    service_name: "TEXT NOT NULL DEFAULT ''",
    professional_name: "TEXT NOT NULL DEFAULT ''",
    starts_at: 'TEXT NOT NULL',
    ends_at: "TEXT NOT NULL DEFAULT ''",
    duration_minutes: 'INTEGER NOT NULL DEFAULT 0',
    status: "TEXT NOT NULL DEFAULT 'scheduled'",
    source: "TEXT NOT NULL DEFAULT 'desktop'",
    total: 'REAL NOT NULL DEFAULT 0',
    deposit: 'REAL NOT NULL DEFAULT 0',
    room: "TEXT NOT NULL DEFAULT ''",
    notes: "TEXT NOT NULL DEFAULT ''",
    consent_json: "TEXT NOT NULL DEFAULT '{}'",
    sale_id: 'INTEGER REFERENCES sales(id)',
    checked_in_at: 'TEXT',
    started_at: 'TEXT',
    completed_at: 'TEXT',
    cancelled_at: 'TEXT',
    sync_uuid: 'TEXT NOT NULL UNIQUE',
    revision: 'INTEGER NOT NULL DEFAULT 1',
    deleted_at: 'TEXT',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
  },
  {
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_petshop_appointment_start ON petshop_appointments (starts_at, status, professional_id)',
      'CREATE INDEX IF NOT EXISTS idx_petshop_appointment_pet ON petshop_appointments (pet_id, starts_at)',
      'CREATE INDEX IF NOT EXISTS idx_petshop_appointment_customer ON petshop_appointments (customer_id, starts_at)',
    ],
  },
)

/**
 * The two JSON columns default to an empty list and an empty object, so a plan saved without them
 * still parses. A contract refers to its plan by id but has its own price, credits and services,
 * so a later change of price here does not alter what a contract row says. While foreign keys are
 * enforced, a plan that a contract names cannot be deleted; setting active to 0 leaves its row in
 * place.
 */
export const petPlans = table('petshop_service_plans', {
  id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
  name: 'TEXT NOT NULL',
  description: "TEXT NOT NULL DEFAULT ''",
  price: 'REAL NOT NULL DEFAULT 0',
  billing_cycle: "TEXT NOT NULL DEFAULT 'monthly'",
  validity_days: 'INTEGER NOT NULL DEFAULT 30',
  credits_total: 'REAL NOT NULL DEFAULT 0',
  services_json: "TEXT NOT NULL DEFAULT '[]'",
  rules_json: "TEXT NOT NULL DEFAULT '{}'",
  active: 'INTEGER NOT NULL DEFAULT 1',
  sync_uuid: 'TEXT NOT NULL UNIQUE',
  revision: 'INTEGER NOT NULL DEFAULT 1',
  created_at: 'TEXT NOT NULL',
  updated_at: 'TEXT NOT NULL',
})

/**
 * Price, credits and services are stored again here, apart from the plan's. The pets stand in a
 * JSON list, so no foreign key watches them: deleting a pet is not stopped by this table and can
 * leave its id in the list. Both dates must be given at insert, since neither has a default. The
 * index takes customer and status as equalities and expires_on as a range, so it suits a search
 * for one customer's active contracts that have not run out.
 */
export const petPlanContracts = table(
  'petshop_plan_contracts',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    contract_number: 'TEXT NOT NULL UNIQUE',
    plan_id: 'INTEGER NOT NULL REFERENCES petshop_service_plans(id)',
    customer_id: 'INTEGER NOT NULL REFERENCES customers(id)',
    status: "TEXT NOT NULL DEFAULT 'active'",
    starts_on: 'TEXT NOT NULL',
    expires_on: 'TEXT NOT NULL',
    price_snapshot: 'REAL NOT NULL DEFAULT 0',
    credits_total: 'REAL NOT NULL DEFAULT 0',
    credits_used: 'REAL NOT NULL DEFAULT 0',
    services_snapshot_json: "TEXT NOT NULL DEFAULT '[]'",
    pet_ids_json: "TEXT NOT NULL DEFAULT '[]'",
    auto_renew: 'INTEGER NOT NULL DEFAULT 0',
    next_billing_on: "TEXT NOT NULL DEFAULT ''",
    sale_id: 'INTEGER REFERENCES sales(id)',
    notes: "TEXT NOT NULL DEFAULT ''",
    sync_uuid: 'TEXT NOT NULL UNIQUE',
    revision: 'INTEGER NOT NULL DEFAULT 1',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
  },
  {
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_petshop_plan_contract_customer ON petshop_plan_contracts (customer_id, status, expires_on)',
    ],
  },
)

/**
 * Each movement belongs to a contract; pet, appointment and sale are named only where there is
 * one. The type, the credits and the balance have no default, so an insert that leaves one out
 * fails instead of booking a zero. The balance is stored with each row and is not recalculated by
 * the database: changing or removing an earlier movement leaves the later balances as they were.
 */
export const petCreditLedger = table(
  'petshop_credit_ledger',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    contract_id: 'INTEGER NOT NULL REFERENCES petshop_plan_contracts(id)',
    pet_id: 'INTEGER REFERENCES customer_pets(id)',
    appointment_id: 'INTEGER REFERENCES petshop_appointments(id)',
    sale_id: 'INTEGER REFERENCES sales(id)',
    movement_type: 'TEXT NOT NULL',
    credits: 'REAL NOT NULL',
    balance_after: 'REAL NOT NULL',
    description: "TEXT NOT NULL DEFAULT ''",
    created_by: 'INTEGER',
    sync_uuid: 'TEXT NOT NULL UNIQUE',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
  },
  {
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_petshop_ledger_contract ON petshop_credit_ledger (contract_id)',
      'CREATE INDEX IF NOT EXISTS idx_petshop_ledger_sale ON petshop_credit_ledger (sale_id)',
      'CREATE INDEX IF NOT EXISTS idx_petshop_ledger_appointment ON petshop_credit_ledger (appointment_id)',
    ],
  },
)

/**
 * The unique sale_item_id allows one link for each sold line, so a sale of three lines has at most
 * three links and a line cannot be shared between two pets. Links go with their sale or their
 * line, but a link keeps its appointment and contract from being deleted. The first index holds
 * sale, line and pet together, so the pets of a sale can be read from it without opening the table
 * rows.
 */
export const petSaleItemLinks = table(
  'petshop_sale_item_links',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    sale_id: 'INTEGER NOT NULL REFERENCES sales(id) ON DELETE CASCADE',
    sale_item_id: 'INTEGER NOT NULL REFERENCES sale_items(id) ON DELETE CASCADE',
    customer_id: 'INTEGER REFERENCES customers(id)',
    pet_id: 'INTEGER REFERENCES customer_pets(id)',
    professional_id: 'INTEGER REFERENCES users(id)',
    appointment_id: 'INTEGER REFERENCES petshop_appointments(id)',
    plan_contract_id: 'INTEGER REFERENCES petshop_plan_contracts(id)',
    credits_used: 'REAL NOT NULL DEFAULT 0',
    /** What the plan paid of this line, in reais. */
    plan_discount: 'REAL NOT NULL DEFAULT 0',
    service_snapshot: "TEXT NOT NULL DEFAULT ''",
    notes: "TEXT NOT NULL DEFAULT ''",
    sync_uuid: 'TEXT NOT NULL UNIQUE',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
  },
  {
    unique: ['sale_item_id'],
    indexes: [
      'CREATE INDEX IF NOT EXISTS petshop_links_of_sale ON petshop_sale_item_links (sale_id, sale_item_id, pet_id)',
      'CREATE INDEX IF NOT EXISTS idx_petshop_links_appointment ON petshop_sale_item_links (appointment_id)',
    ],
  },
)

/**
 * Arrival and departure are both required without a default, so even a stay that is only reserved
 * needs its planned end. Feeding, medication and belongings are lists inside the row and start as
 * empty lists, which parse like filled ones. The sale stays empty until there is one; once set,
 * the reference stops that sale from being deleted while foreign keys are enforced.
 */
export const petStays = table('petshop_stays', {
  id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
  stay_number: 'TEXT NOT NULL UNIQUE',
  customer_id: 'INTEGER NOT NULL REFERENCES customers(id)',
  pet_id: 'INTEGER NOT NULL REFERENCES customer_pets(id)',
  stay_type: "TEXT NOT NULL DEFAULT 'hotel'",
  checkin_at: 'TEXT NOT NULL',
  checkout_at: 'TEXT NOT NULL',
  status: "TEXT NOT NULL DEFAULT 'reserved'",
  daily_rate: 'REAL NOT NULL DEFAULT 0',
  feeding_json: "TEXT NOT NULL DEFAULT '[]'",
  medication_json: "TEXT NOT NULL DEFAULT '[]'",
  belongings_json: "TEXT NOT NULL DEFAULT '[]'",
  notes: "TEXT NOT NULL DEFAULT ''",
  sale_id: 'INTEGER REFERENCES sales(id)',
  sync_uuid: 'TEXT NOT NULL UNIQUE',
  revision: 'INTEGER NOT NULL DEFAULT 1',
  created_at: 'TEXT NOT NULL',
  updated_at: 'TEXT NOT NULL',
})

/**
 * A sale has one row for each nature. A second 'service' row for sale 7 is refused, while another
 * nature for sale 7 is accepted, so a further try has to update the row it finds, with its
 * attempts and last error. The index puts the rows of one status in order of their last change,
 * which lets those left alone longest be read first. The sale cannot be deleted while its row is
 * here.
 */
export const petFiscalPending = table(
  'petshop_fiscal_pending',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    sale_id: 'INTEGER NOT NULL REFERENCES sales(id)',
    customer_id: 'INTEGER REFERENCES customers(id)',
    document_type: "TEXT NOT NULL DEFAULT 'nfse'",
    nature: "TEXT NOT NULL DEFAULT 'service'",
    status: "TEXT NOT NULL DEFAULT 'pending_integration'",
    amount: 'REAL NOT NULL DEFAULT 0',
    attempts: 'INTEGER NOT NULL DEFAULT 0',
    last_error: "TEXT NOT NULL DEFAULT ''",
    provider_reference: "TEXT NOT NULL DEFAULT ''",
    requested_by: 'INTEGER',
    sync_uuid: 'TEXT NOT NULL UNIQUE',
    revision: 'INTEGER NOT NULL DEFAULT 1',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
  },
  {
    unique: ['sale_id', 'nature'],
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_petshop_fiscal_pending_status ON petshop_fiscal_pending (status, updated_at)',
    ],
  },
)
