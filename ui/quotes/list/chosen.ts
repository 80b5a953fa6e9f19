import type { Quote } from '../editor/draft'

/**
 * The quote beside the list after an answer. One that was just worked on stays, wherever the list has it now: what is
 * pressed next is meant for it. After another question the first that was found takes the place of one that was not.
 */
export function chosenAfter(chosen: Quote | undefined, rows: readonly Quote[], asked: boolean): Quote | undefined {
  if (!chosen) return undefined
  const row = rows.find(({ id }) => id === chosen.id)
  // A list that was asked before a save may answer after it.
  if (row) return row.updated_at < chosen.updated_at ? chosen : row
  return asked ? rows[0] : chosen
}
