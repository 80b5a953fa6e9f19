import { table } from '../../../../main/database/schema/table'

/** Two companies that know each other: `a` has invited `b`. */
export const links = table(
  'links',
  {
    id: 'TEXT NOT NULL PRIMARY KEY',
    a: 'TEXT NOT NULL',
    b: 'TEXT NOT NULL',
    label_a: 'TEXT NOT NULL',
    label_b: 'TEXT NOT NULL',
    relation: 'TEXT NOT NULL',
    status: 'TEXT NOT NULL',
    created_by: 'TEXT NOT NULL',
    accepted_by: 'TEXT',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
  },
  { unique: ['a', 'b'] },
)

/** Goods that go from one company to another. Whether they left and arrived is written in the companies' own files. */
export const transfers = table(
  'transfers',
  {
    id: 'TEXT NOT NULL PRIMARY KEY',
    source: 'TEXT NOT NULL',
    destination: 'TEXT NOT NULL',
    creator: 'TEXT NOT NULL',
    kind: 'TEXT NOT NULL',
    lines: 'TEXT NOT NULL',
    note: 'TEXT NOT NULL',
    status: "TEXT NOT NULL DEFAULT 'open'",
    created_by: 'TEXT NOT NULL',
    created_at: 'TEXT NOT NULL',
    dispatched: 'INTEGER NOT NULL DEFAULT 0',
    received: 'INTEGER NOT NULL DEFAULT 0',
    /** Number, note and goods, folded: by these somebody looks for it. */
    searched: "TEXT NOT NULL DEFAULT ''",
  },
  {
    indexes: [
      'CREATE INDEX IF NOT EXISTS transfers_parties514 ON transfers (source, destination, created_at)',
      // Lists are counted and put in order without a look at the goods.
      `CREATE INDEX IF NOT EXISTS transfers_standing
        ON transfers (created_at, id, source, destination, kind, status, dispatched, received)`,
    ],
  },
)
