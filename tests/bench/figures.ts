/* Times in milliseconds, each beside the least that this computer needs for the same at the same moment. */

type Figure = {
  name: string
  ms: number
  /** Of what is counted instead. */
  unit?: string
  /** The least possible. */
  floor?: number
  /** In milliseconds, or as a ratio to the floor. */
  limit?: { ms: number } | { ratio: number }
}

const figures: Figure[] = []

export const median = (times: readonly number[]): number => [...times].sort((a, b) => a - b)[times.length >> 1] ?? 0

/** The median of as many runs, the first of which are not counted: nobody works in a shop that has just been opened. */
export async function time(runs: number, work: (run: number) => unknown): Promise<number> {
  const times: number[] = []
  const warm = Math.ceil(runs / 10)
  for (let run = 0; run < runs + warm; run++) {
    const begun = performance.now()
    await work(run)
    if (run >= warm) times.push(performance.now() - begun)
  }
  return median(times)
}

export function note(figure: Figure): void {
  figures.push(figure)
  console.log(line(figure))
}

export const heading = (text: string): void => console.log(`\n${text}`)

const shown = (ms: number) => (ms < 10 ? ms.toFixed(2) : ms.toFixed(0))

function line({ name, ms, floor, limit, unit = 'ms' }: Figure): string {
  const ratio = floor === undefined ? '' : `${(ms / floor).toFixed(1)} ×  ${shown(floor)}`
  const most = !limit
    ? ''
    : 'ms' in limit
      ? `at most ${Number(limit.ms.toFixed(1))} ${unit}`
      : `at most ${limit.ratio} ×`
  return `${name.padEnd(52)}${(unit === 'ms' ? shown(ms) : String(ms)).padStart(8)} ${unit}   ${ratio.padEnd(16)}${most.padEnd(18)}${isOver({ name, ms, floor, limit }) ? 'OVER' : ''}`.trimEnd()
}

const isOver = ({ ms, floor = 0, limit }: Figure): boolean =>
  limit !== undefined && ('ms' in limit ? ms > limit.ms : ms > limit.ratio * floor)

export function summary(): void {
  const over = figures.filter(isOver)
  console.log(`\n${figures.length} figures, ${over.length} over their limits${over.length ? ':' : '.'}`)
  for (const figure of over) console.log(line(figure))
}
