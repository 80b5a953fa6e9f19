/** What a company had to do with another one on this computer. */

import { table } from './table'

/** What left for the other company, and what arrived from it: written with the stock, in one transaction, and never changed. */
export const branchEvents = table('branch_events514', {
  id: 'TEXT NOT NULL PRIMARY KEY',
  data_json: 'TEXT NOT NULL',
  created_at: 'TEXT NOT NULL',
})

/** Which record here stands for which record of another company. */
export const branchMaps = table(
  'branch_maps514',
  {
    source_tenant: 'TEXT NOT NULL',
    kind: 'TEXT NOT NULL',
    source_id: 'INTEGER NOT NULL',
    target_id: 'INTEGER NOT NULL',
    /** Barcode or document at that moment. Another one means another thing. */
    source_code: "TEXT NOT NULL DEFAULT ''",
  },
  {
    unique: ['source_tenant', 'kind', 'source_id'],
    indexes: ['CREATE INDEX IF NOT EXISTS branch_maps_target514 ON branch_maps514 (source_tenant, kind, target_id)'],
  },
)
