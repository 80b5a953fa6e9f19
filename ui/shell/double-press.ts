/** A press as close as this to the one before is the second half of a double one, and not meant for what came up since. */
const doublePressMs = 500

/**
 * Something comes up where somebody may be pressing twice. The answer is true until they can have seen it and mean it:
 * the time runs from when it was drawn, which a busy page does late.
 */
export function comingUp(): () => boolean {
  let seenAt = Number.POSITIVE_INFINITY
  requestAnimationFrame(() =>
    requestAnimationFrame(() => {
      seenAt = performance.now()
    }),
  )
  return () => performance.now() - seenAt < doublePressMs
}
