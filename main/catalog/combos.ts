/** Brings combos whose components changed up to date; answers with the ids of those that changed. */
export function refreshLinkedCombos(): number[] {
  // TODO(catalog): there are no linked combos yet.
  return []
}
