import { changedHere } from './known'

/** What the rows of one answer share. */
export type Page = {
  stamp: string
  changedHere: ReadonlySet<string>
  itemsInserted: number
}

/** A row lacks what has not arrived here yet, was taken in as a new record, or speaks of one that was there. */
export type Taken = 'new' | 'known' | { missing: string }

export const pageAt = (stamp: string): Page => ({
  stamp,
  changedHere: changedHere(),
  itemsInserted: 0,
})
