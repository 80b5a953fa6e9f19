/** Settings, operators, the audit trail, salespeople, reminders and business operations. */

import { table } from './table'

export const settings = table('settings', {
  key: 'TEXT PRIMARY KEY',
  value: "TEXT NOT NULL DEFAULT ''",
})

export const users = table('users', {
  id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
  name: 'TEXT NOT NULL',
  username: 'TEXT NOT NULL UNIQUE',
  pin_hash: 'TEXT NOT NULL',
  role: "TEXT NOT NULL DEFAULT 'cashier'",
  work_shift: "TEXT NOT NULL DEFAULT 'morning'",
  shift_start: "TEXT NOT NULL DEFAULT '06:00'",
  shift_end: "TEXT NOT NULL DEFAULT '12:00'",
  permissions_json: "TEXT NOT NULL DEFAULT '[]'",
  active: 'INTEGER NOT NULL DEFAULT 1',
  created_at: 'TEXT NOT NULL',
  updated_at: 'TEXT NOT NULL',
  email: "TEXT DEFAULT ''",
  deleted_at: "TEXT DEFAULT ''",
  must_change_credentials: 'INTEGER NOT NULL DEFAULT 0',
})

export const operatorSessions = table('operator_sessions', {
  id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
  user_id: 'INTEGER REFERENCES users(id)',
  operator_name: 'TEXT NOT NULL',
  operator_role: "TEXT NOT NULL DEFAULT ''",
  started_at: 'TEXT NOT NULL',
  ended_at: 'TEXT',
  synced_at: 'TEXT',
})

export const auditLogs = table('audit_logs', {
  id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
  user_id: 'INTEGER',
  action: 'TEXT NOT NULL',
  details: "TEXT DEFAULT ''",
  created_at: 'TEXT NOT NULL',
})

export const vendors = table('vendors', {
  id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
  name: 'TEXT NOT NULL',
  document: "TEXT DEFAULT ''",
  phone: "TEXT DEFAULT ''",
  email: "TEXT DEFAULT ''",
  commission_percent: 'REAL NOT NULL DEFAULT 0',
  goal_amount: 'REAL NOT NULL DEFAULT 0',
  goal_bonus_enabled: 'INTEGER NOT NULL DEFAULT 0',
  goal_bonus_type: "TEXT NOT NULL DEFAULT 'fixed'",
  goal_bonus_value: 'REAL NOT NULL DEFAULT 0',
  active: 'INTEGER NOT NULL DEFAULT 1',
  created_at: 'TEXT NOT NULL',
  updated_at: 'TEXT NOT NULL',
  whatsapp: "TEXT DEFAULT ''",
  seller_code: "TEXT DEFAULT ''",
  notes: "TEXT DEFAULT ''",
})

export const supportOutbox = table('support_outbox', {
  id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
  local_uuid: 'TEXT NOT NULL UNIQUE',
  action: 'TEXT NOT NULL',
  remote_ticket_id: 'INTEGER',
  payload_json: "TEXT NOT NULL DEFAULT '{}'",
  status: "TEXT NOT NULL DEFAULT 'pending'",
  last_error: "TEXT DEFAULT ''",
  /** When the support last said no to this one itself: the others no longer wait for it. */
  refused_at: 'TEXT',
  created_at: 'TEXT NOT NULL',
  sent_at: 'TEXT',
})

/** What the company's other computers and phones had this one do: asked for again, it is answered and not done twice. */
export const remoteCommandsDone = table('remote_commands_done', {
  /** As the cloud numbers its commands. */
  id: 'INTEGER PRIMARY KEY',
  type: 'TEXT NOT NULL',
  /** Of what was asked for: a cloud that was set up anew may give its numbers a second time. */
  payload_digest: "TEXT NOT NULL DEFAULT ''",
  result_json: "TEXT NOT NULL DEFAULT '{}'",
  done_at: 'TEXT NOT NULL',
  /** When what follows it, paper and notices, was over too. */
  finished_at: 'TEXT',
  /** When the cloud had taken the answer. */
  answered_at: 'TEXT',
})

export const reminders = table(
  'reminders',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    title: 'TEXT NOT NULL',
    description: "TEXT DEFAULT ''",
    due_at: 'TEXT NOT NULL',
    repeat_rule: "TEXT DEFAULT 'none'",
    route: "TEXT DEFAULT '/'",
    active: 'INTEGER NOT NULL DEFAULT 1',
    notified_at: 'TEXT',
    completed_at: 'TEXT',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
    credit_sale_id: 'INTEGER',
    customer_id: 'INTEGER',
    source: "TEXT DEFAULT 'manual'",
  },
  {
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_reminders_due ON reminders (active,completed_at,due_at)',
      'CREATE INDEX IF NOT EXISTS idx_reminders_credit_sale ON reminders (credit_sale_id,active)',
    ],
  },
)

export const businessOperations = table('business_operations', {
  id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
  name: 'TEXT NOT NULL',
  code: 'TEXT NOT NULL UNIQUE',
  template: "TEXT NOT NULL DEFAULT 'custom'",
  description: "TEXT DEFAULT ''",
  color: "TEXT DEFAULT '#1463ff'",
  icon: "TEXT DEFAULT 'store'",
  active: 'INTEGER NOT NULL DEFAULT 1',
  sort_order: 'INTEGER NOT NULL DEFAULT 0',
  created_at: 'TEXT NOT NULL',
  updated_at: 'TEXT NOT NULL',
})

export const operationAreas = table(
  'operation_areas',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    operation_id: 'INTEGER NOT NULL REFERENCES business_operations(id) ON DELETE CASCADE',
    name: 'TEXT NOT NULL',
    category_filter: "TEXT DEFAULT ''",
    mode: "TEXT NOT NULL DEFAULT 'products'",
    color: "TEXT DEFAULT '#1463ff'",
    icon: "TEXT DEFAULT 'layers'",
    active: 'INTEGER NOT NULL DEFAULT 1',
    sort_order: 'INTEGER NOT NULL DEFAULT 0',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
  },
  {
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_operation_areas_operation ON operation_areas (operation_id,active,sort_order)',
    ],
  },
)

export const businessProfileHistory = table('business_profile_history', {
  id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
  previous_model: "TEXT DEFAULT ''",
  new_model: 'TEXT NOT NULL',
  backup_path: "TEXT DEFAULT ''",
  authorized_by: 'INTEGER',
  authorized_name: "TEXT DEFAULT ''",
  created_at: 'TEXT NOT NULL',
})

/** On the Host: each record of its master data as the cloud confirmed it last, by its hash. Only what differs is sent. */
export const hostMasterSentRows = table(
  'host_master_sent_rows',
  { section: 'TEXT NOT NULL', source_id: 'TEXT NOT NULL', hash: 'TEXT NOT NULL' },
  { unique: ['section', 'source_id'] },
)

/**
 * On a terminal: records that came from the Host and don't stand in the map of its ids yet. That is written when all of
 * them are here, and the program may end before. Those of lists that grow all day stay here for good.
 */
export const hostMasterNewIds = table(
  'host_master_new_ids',
  { kind: 'TEXT NOT NULL', host_id: 'TEXT NOT NULL', local_id: 'INTEGER NOT NULL' },
  { indexes: ['CREATE INDEX IF NOT EXISTS idx_host_master_new_ids ON host_master_new_ids (kind, host_id)'] },
)
