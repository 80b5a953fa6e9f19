type Listed = { id: number; updated_at: string }

/**
 * What stands beside the list after an answer. A record that was just worked on stays, wherever the list has it now: what
 * is pressed next is meant for it. After another question the first that was found takes the place of one that was not.
 */
export function chosenAfter<Row extends Listed, Found extends Row>(
  chosen: Row | undefined,
  rows: readonly Found[],
  asked: boolean,
): Row | undefined {
  if (!chosen) return undefined
  const row = rows.find(({ id }) => id === chosen.id)
  // A list that was asked before a save may answer after it.
  if (row) return row.updated_at < chosen.updated_at ? chosen : row
  return asked ? rows[0] : chosen
}
