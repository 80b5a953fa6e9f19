import type { Fields } from '../../../../common/fields'
import type { JsonRecord } from '../../../../common/json'
import type { Work } from '../../../database/in-pieces'
import type { Table } from '../../../database/schema/table'
import type { StoredColumns } from '../../../database/stored-columns'

/*
 * The Host's copy holds lists of records. Each is told by the subsystem that keeps the records, in its `travel.ts`, and
 * listed in `main/program/travel.ts`: a `Source` says what the Host sends, a `MasterKind` how a terminal takes it over.
 * A list that has a source alone is for the phones and the cloud's panel.
 */

/** What the Host sends of a list. */
export type Source = (TableSource | WholeSource) & { inherit?: Inherited }

/** How a new Host takes over a list that no terminal holds: from the former one's copy, which its own would replace. */
export type Inherited = {
  /** Part of the caller's transaction. The same rows may come again. */
  takeOver(rows: readonly Fields[], copiedAt: string): void
  /** Whether a former Host that lives on still works with some of them. An owner decides that, who reads them in words. */
  isServed?(rows: readonly Fields[]): boolean
  inWords?(rows: readonly Fields[]): string
  /** On the former Host, if it comes back: of the records made at these moments, what its copy held is the new one's. */
  letGo?(madeAt: readonly string[], copiedAt: string): void
}

/** The rows of a table. Only those that changed are read again. */
export type TableSource = {
  /** How the copy calls the list. */
  section: string
  table: Table
  /** So many travel; the rest of an absurdly long list stays here. */
  most: number
  /** Columns that every register works out for itself. */
  without?: readonly string[]
  /**
   * For rows that say more than their table does. The condition, a text of this program, is about `rowId`: the table's id as
   * `read` calls it. Where a row's `id` is another one, it gives that id as `sourceMasterId`.
   */
  read?(condition: string, ...values: unknown[]): readonly Fields[]
  rowId?: string
  /** Other tables of which rows are made, and which rows change with them. */
  madeOf?: { watched: Watched; rowsWith(changes: Changes): readonly number[] }
  /** Those that were deleted for good are named, so that no register keeps them. */
  purged?(): readonly SentRow[]
}

/** A list that is made from several tables, and read whole whenever one of them changed: a few records at a time. */
export type WholeSource = { section: string; madeOf: readonly Table[]; read(): Iterable<readonly SentRow[]> }

export type SentRow = Fields & { sourceMasterId: string }

/** Ids of rows that were written since the last upload, by table. */
export type Changes = ReadonlyMap<string, ReadonlySet<number>>

/** By table, the columns whose change counts; none for all of them. */
export type Watched = Readonly<Record<string, readonly string[]>>

/**
 * By what a record of the Host is recognised here before its id is known. A sign that isn't sure counts only where both
 * records were made in the same moment, which is what a copy of a record looks like.
 */
export type Sign = { by: readonly string[]; unsure?: boolean }

/** How a terminal takes over a list whose records are rows of a table. */
export type MasterKind = {
  /** How the Host's copy calls the list. */
  section: string
  table: Table
  /** A record without it is none. */
  label: 'name' | 'title' | 'description'
  /** The most telling one first. */
  signs(row: Fields): Sign[]
  /** What they are read from. */
  signColumns: readonly string[]
  /** No two records share it. */
  unique?: 'name' | 'code'
  /** Columns that hold the Host's id of a record which came over before, and its table. */
  references?: Readonly<Record<string, string>>
  /** The records form a tree: `parent_id` names another one of the list. */
  tree?: true
  /** Columns that never travel, such as links to records that don't: what stands here is this computer's own. */
  ownLinks?: readonly string[]
  /** Records that this computer made itself may stand beside the Host's. */
  sharesTable?: true
  /** Its mark of what is no longer there; `active` where it isn't named. */
  retiredBy?: 'deleted_at'
  /** For records of this computer alone, whatever they are called: a condition. */
  isOwn?: string
  /** What stays here when another computer becomes the Host, though that one doesn't know it: a condition. */
  staysWithoutHost?: string
  /** There is always one: an empty list is half an answer. */
  neverEmpty?: true
  /** Adds to the Host's figures what only this computer knows of a record that is here already. */
  withOwn?(values: StoredColumns, stored: StoredColumns): StoredColumns
  /** Deletes for good what the Host deleted for good. Part of the caller's transaction. */
  purge?(id: number): void
  /** What follows once all rows of the list are there, in this order. */
  followers?: readonly Follower[]
}

/**
 * Something that follows from records that were taken over: done once for each id that `of` names. One that is the same
 * already is told, too: the program may have ended before anything followed from it.
 */
export type Follower = {
  of(before: StoredColumns | undefined, now: StoredColumns): readonly unknown[]
  run(id: number): void
}

/** Lists that their owner takes over itself, and what came of it, by the name under which the result tells it. */
export type OwnLists = {
  takeOver(copy: JsonRecord, how: { exact: boolean; removed: JsonRecord }): Work<JsonRecord>
}
