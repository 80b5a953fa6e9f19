const heldMs = 7 * 24 * 60 * 60 * 1000

/** Whether a price that was promised at a moment still stands: over a long weekend. Later it is what the catalog asks. */
export const stillHolds = (since: number): boolean => Date.now() - since <= heldMs
