/** A press as close as this to the one before is the second half of a double one, and not meant for what came up since. */
export const doublePressMs = 500
