/** What the company's own number writes by itself. */

import { table } from './table'

/** A message keeps its key for ever, so that nobody hears the same thing twice; its words go once it was sent. */
export const companyMessages = table(
  'company_whatsapp_pending',
  {
    key: 'TEXT PRIMARY KEY',
    payload: 'TEXT NOT NULL',
    status: "TEXT NOT NULL DEFAULT 'pending'",
    attempts: 'INTEGER NOT NULL DEFAULT 0',
    /** Milliseconds since 1970. */
    next_at: 'INTEGER NOT NULL DEFAULT 0',
    last_error: "TEXT NOT NULL DEFAULT ''",
    created_at: 'TEXT NOT NULL DEFAULT CURRENT_TIMESTAMP',
  },
  {
    indexes: [
      "CREATE INDEX IF NOT EXISTS idx_company_whatsapp_waiting ON company_whatsapp_pending (created_at,key) WHERE status = 'pending'",
    ],
  },
)
