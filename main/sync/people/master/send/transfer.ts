/*
 * Builds the upload of the Host's lists as one JSON body, with those rows whose hash differs from
 * the one last confirmed, or with all of them. The noted changes are taken first, each source is
 * read into a section, and the sections are joined into the body. Building leaves the stored
 * hashes as they are: the caller ends with `confirm`, which writes them, or with `giveBack`, which
 * returns the changes taken.
 */
import { hostname } from 'node:os'
import { storedRecord } from '../../../../../common/json'
import type { Db } from '../../../../database/connection'
import { inPieces, type Work } from '../../../../database/in-pieces'
import { statement } from '../../../../database/statements'
import { bytesInPieces } from '../../../../frame/bytes-in-turns'
import { now } from '../../../../frame/clock'
import { programVersion } from '../../../../frame/program-version'
import { deviceFingerprint, getSetting, setSetting } from '../../../../frame/settings'
import { sha256 } from '../../../../frame/sha256'
import { state } from '../../../../frame/state'
import { hostMasterSettingsSnapshot } from '../../../../settings/host-settings'
import { sharedProductCount } from '../../../catalog/upload/stats'
import { hostMasterContract } from '../contract'
import { leftByFormerHost } from '../inherit'
import { masterSources } from '../lists'
import type { Changes, SentRow, Source } from '../travel'
import { giveBackChanges, takeChanges } from './changes'
import { rowsOf, touched } from './sources'

/** What the cloud confirmed last, beside the hashes of the rows. */
type Confirmed = { version: number; contract: string; settingsHash: string; productCount: number }

/**
 * `rows` holds pieces of one JSON array, ready to be joined; `sent` and `removed` are what
 * `remember` stores after the confirmation.
 */
type Section = { section: string; rows: Buffer[]; sent: [id: string, hash: string][]; removed: string[] }

export type HostMasterTransfer = {
  mode: 'full' | 'delta'
  hasChanges: boolean
  /** The body of the upload, as JSON. */
  body: Buffer<ArrayBuffer>
  changed: number
  removed: number
  productCount: number
  /** The cloud has it. */
  confirm(): Work<void>
  /** The cloud has it not: the next transfer holds it again. */
  giveBack(): void
}

/** What the cloud doesn't have yet of the Host's people, neighbours of the goods and rules; everything, where asked for. */
export function* buildHostMasterTransfer({ forceFull = false } = {}): Work<HostMasterTransfer> {
  const { db } = state
  const before = storedRecord<Confirmed>(getSetting('host_master_row_state'))
  // Version 0, which the uploader stores before a first upload, counts like no version: everything
  // is sent.
  const isFull = forceFull || !before.version
  // This empties the notes. What is written while the transfer is built is noted anew and belongs
  // to the next one.
  const changes = takeChanges(db)
  try {
    // Without `yield*` here the work would run outside the `try`, and a failure would lose the
    // changes taken.
    return yield* transferOf(db, before, isFull, changes)
  } catch (error) {
    giveBackChanges(db, changes)
    throw error
  }
}

function* transferOf(
  db: Db,
  before: Partial<Confirmed>,
  isFull: boolean,
  changes: Changes | null,
): Work<HostMasterTransfer> {
  // The hash is made of the very text that is sent, so a setting changed later is found by the
  // next transfer.
  const settings = JSON.stringify(hostMasterSettingsSnapshot())
  const confirmed: Confirmed = {
    version: 2,
    contract: hostMasterContract,
    settingsHash: sha256(settings),
    productCount: sharedProductCount(),
  }
  yield
  const sections: Section[] = []
  for (const source of masterSources) sections.push(yield* readSection(db, source, changes, isFull))

  const changed = sections.reduce((sum, { sent }) => sum + sent.length, 0)
  const removed = sections.reduce((sum, section) => sum + section.removed.length, 0)
  const newSettings = isFull || confirmed.settingsHash !== before.settingsHash
  // A product count that went from 120 to 121 is enough, even if no row changed.
  const hasChanges = isFull || changed + removed > 0 || newSettings || confirmed.productCount !== before.productCount
  return {
    mode: isFull ? 'full' : 'delta',
    hasChanges,
    body: yield* bodyOf(isFull, hasChanges ? sections : [], newSettings ? settings : '', confirmed.productCount),
    changed,
    removed,
    productCount: confirmed.productCount,
    *confirm() {
      // First of all: a Host without it would take its own data for those of another one.
      setSetting('host_master_row_state', JSON.stringify(confirmed))
      // If the program ends before this is through, old hashes remain. The first transfer after a
      // start reads all rows again and sends those that differ, so some may go twice but none is
      // lost.
      yield* remember(db, sections)
    },
    giveBack: () => giveBackChanges(db, changes),
  }
}

function* readSection(db: Db, source: Source, changes: Changes | null, isFull: boolean): Work<Section> {
  const { section } = source
  const found: Section = { section, rows: [], sent: [], removed: [] }
  const left = leftByFormerHost(section)
  // With 'all', rows are still compared by hash unless the transfer is full; only the reading is
  // wider.
  const ids = left || isFull || !changes ? 'all' : touched(source, changes)
  if (ids !== 'all' && !ids.length) return found
  const known = statement<{ hash: string }>(
    db,
    'SELECT hash FROM host_master_sent_rows WHERE section = ? AND source_id = ?',
  )
  // Holds unchanged rows too, for what is missing here counts as removed.
  const present = new Set<string>()
  for (const rows of left ? [left as SentRow[]] : rowsOf(db, source, ids)) {
    const news: string[] = []
    for (const row of rows) {
      const id = row.sourceMasterId
      const text = JSON.stringify(row)
      // A row that was written without a change to what travels keeps its hash and is skipped.
      const hash = sha256(text)
      present.add(id)
      if (!isFull && known.get(section, id)?.hash === hash) continue
      news.push(text)
      found.sent.push([id, hash])
    }
    // An array in a template is joined by commas. Pages with two changed rows and one give
    // `{a},{b}` and `,{c}`.
    if (news.length) found.rows.push(Buffer.from(`${found.rows.length ? ',' : ''}${news}`))
    yield
  }
  const isGone = (id: string) => !present.has(id)
  // A touched id that gave no row was deleted. It is named only if a hash shows that the cloud has
  // it.
  if (ids !== 'all') found.removed = ids.map(String).filter(id => isGone(id) && known.get(section, id))
  else
    for (const sent of sentRows(db, section)) {
      // A full body doesn't name these, but `remember` needs them to delete their hashes.
      found.removed.push(...sent.filter(isGone))
      yield
    }
  return found
}

const sentAtOnce = 2000

/** Which rows of a section the cloud has, some at a time: a shop has tens of thousands of customers. */
function* sentRows(db: Db, section: string): Generator<string[]> {
  const next = statement<{ source_id: string }>(
    db,
    `SELECT source_id FROM host_master_sent_rows WHERE section = ? AND source_id > ?
     ORDER BY source_id LIMIT ${sentAtOnce}`,
  )
  // Each page starts after the last id of the one before. 4500 ids come as 2000, 2000 and 500; a
  // page that isn't full is the last.
  for (let after = ''; ; ) {
    const ids = next.all(section, after).map(row => row.source_id)
    yield ids
    if (ids.length < sentAtOnce) return
    after = ids.at(-1)!
  }
}

function* bodyOf(
  isFull: boolean,
  sections: readonly Section[],
  settings: string,
  productCount: number,
): Work<Buffer<ArrayBuffer>> {
  const head = {
    updatedAt: now(),
    sourceAppVersion: programVersion(),
    sourceComputer: hostname(),
    syncContract: hostMasterContract,
    initialUploadComplete: true,
    productCount,
    // Whoever has them all needs no list of those that are gone.
    ...(!isFull && {
      removed: Object.fromEntries(sections.map(({ section, removed }) => [section, removed])),
    }),
  }
  const [mode, field] = isFull ? ['full', 'snapshot'] : ['delta', 'delta']
  // The head loses its closing brace, so that sections and settings follow as further keys of the
  // same object. The two braces at the end close it and the whole body.
  return yield* bytesInPieces([
    Buffer.from(`{"fingerprint":${JSON.stringify(deviceFingerprint())},"mode":"${mode}","${field}":`),
    Buffer.from(JSON.stringify(head).slice(0, -1)),
    ...sections.flatMap(({ section, rows }) => [Buffer.from(`,"${section}":[`), ...rows, Buffer.from(']')]),
    Buffer.from(`${settings && `,"settings":${settings}`}}}`),
  ])
}

function* remember(db: Db, sections: readonly Section[]): Work<void> {
  // A full transfer sends rows that have a hash already, so an existing one is replaced.
  const store = statement(
    db,
    `INSERT INTO host_master_sent_rows (section, source_id, hash) VALUES (?, ?, ?)
     ON CONFLICT (section, source_id) DO UPDATE SET hash = excluded.hash`,
  )
  const forget = statement(db, 'DELETE FROM host_master_sent_rows WHERE section = ? AND source_id = ?')
  for (const { section, sent, removed } of sections) {
    yield* inPieces(db, sent, ([id, hash]) => store.run(section, id, hash))
    yield* inPieces(db, removed, id => forget.run(section, id))
  }
}
