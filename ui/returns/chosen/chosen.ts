/*
 * Finds the chosen line from the state of the list, and decides from that line what the corner
 * button does. Only the rows of the open shelf are searched, so an equal id on another shelf is
 * not taken for the chosen one.
 */
import type { ListedReturnable } from '../../../main/returns/containers/list'
import { type ApartItem, isCancelled, type StoredReturn } from '../list/returns'
import type { Returns } from '../list/use-returns'

/** The line that stands beside the list. */
export type Chosen =
  | { kind: 'container'; row: ListedReturnable }
  | { kind: 'return'; entry: StoredReturn }
  | { kind: 'apart'; item: ApartItem }

export function chosenOf({ shelf, rows, chosenId }: Pick<Returns, 'shelf' | 'rows' | 'chosenId'>): Chosen | undefined {
  // Rows that have not come yet are undefined and find nothing, which leaves the choice empty
  // instead of failing.
  const found = <Row extends { id?: number }>(of: readonly Row[] | undefined) => of?.find(({ id }) => id === chosenId)
  const row = shelf === 'containers' && found(rows.containers)
  if (row) return { kind: 'container', row }
  const entry = shelf === 'history' && found(rows.history)
  if (entry) return { kind: 'return', entry }
  const item = shelf === 'quarantine' && found(rows.quarantine)
  return item ? { kind: 'apart', item } : undefined
}

/** What the corner does: something with the chosen line, or else taking goods of a sale back. */
export function nextStepOf(
  chosen: Chosen | undefined,
  manages: boolean,
): 'container' | 'print' | 'quarantine' | 'sale' {
  if (chosen?.kind === 'container') return 'container'
  if (chosen?.kind === 'return' && chosen.entry.financial) return 'print'
  // The cancelled state is read from the return the item belongs to, not from the item.
  return chosen?.kind === 'apart' && manages && !isCancelled(chosen.item.returned) ? 'quarantine' : 'sale'
}
