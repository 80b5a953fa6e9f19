/** Everything that is left to chance in a day, drawn from its number alone: the same number is the same day. */
export type Draw = {
  /** From 0 up to one less than this. */
  below(count: number): number
  /** True that often: 0.2 is once in five times. */
  chance(share: number): boolean
  one<Item>(from: readonly Item[]): Item
  shuffled<Item>(items: readonly Item[]): Item[]
}

export function drawOf(day: number): Draw {
  let seed = Math.imul(day + 1, 0x9e3779b1)
  const next = () => {
    seed = (seed + 0x6d2b79f5) | 0
    let mixed = Math.imul(seed ^ (seed >>> 15), seed | 1)
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61)
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
  const draw: Draw = {
    below: count => Math.floor(next() * count),
    chance: share => next() < share,
    one: from => from[draw.below(from.length)]!,
    shuffled(items) {
      const left = [...items]
      return items.map(() => left.splice(draw.below(left.length), 1)[0]!)
    },
  }
  return draw
}
