/*
 * Builds the ordered list of line settings that a search works through at the ports. Each proposal
 * is filled up from the usual settings and kept only if the same combination is not in the list
 * yet. The order is the order of trying, so moving a line changes how soon a scale is found.
 */
import type { ScaleConfig } from '../config'

/** Line settings with which a scale might answer. */
export type DetectionCandidate = {
  baudRate: number
  dataBits: 7 | 8
  parity: 'none' | 'even' | 'odd'
  stopBits: 1 | 2
  commandHex: string
  /** Where only scales of one kind speak like this. */
  profile?: string
}

const speeds = [9600, 2400, 4800, 19_200, 1200, 300, 38_400, 57_600, 115_200]
const usual = { dataBits: 8, parity: 'none', stopBits: 1, commandHex: '05' } as const
const askedTwice = { commandHex: '0405', profile: 'urano_pop' } as const

/** What a search tries, the likeliest first: what is set already, then what scales leave the factory with. */
export function detectionCandidates(
  {
    path,
    baudRate,
    dataBits,
    parity,
    stopBits,
  }: Pick<ScaleConfig, 'path' | 'baudRate' | 'dataBits' | 'parity' | 'stopBits'>,
  profile: string,
): DetectionCandidate[] {
  // A Map gives its values in the order of insertion, so a combination proposed twice keeps its
  // earlier, likelier place.
  const found = new Map<string, DetectionCandidate>()
  const add = (candidate: Partial<DetectionCandidate> & { baudRate: number }) => {
    const whole = { ...usual, ...candidate }
    const { baudRate, dataBits, parity, stopBits, commandHex, profile = '' } = whole
    const key = [baudRate, dataBits, parity, stopBits, commandHex, profile].join()
    if (!found.has(key)) found.set(key, whole)
  }
  const isPop = profile === 'urano_pop'
  // A stored line with 5 or 6 data bits, or with mark or space parity, is not tried, as a
  // candidate cannot hold it.
  if (path && (dataBits === 7 || dataBits === 8) && parity !== 'mark' && parity !== 'space')
    add({ baudRate, dataBits, parity, stopBits, ...(isPop && askedTwice) })
  if (isPop) {
    add({ baudRate: 9600, stopBits: 2, ...askedTwice })
    return [...found.values()]
  }
  // The stored speed goes first and its second appearance among the speeds adds nothing. With 9600
  // stored and 'auto', nine speeds with two parities give 18 candidates, and the two with two stop
  // bits at 9600 make 20.
  for (const rate of [baudRate, ...speeds].filter(rate => Number.isInteger(rate) && rate >= 300 && rate <= 115_200)) {
    add({ baudRate: rate })
    if (['auto', 'prix_8217', 'prix_3_plus'].includes(profile)) add({ baudRate: rate, parity: 'even' })
    if (rate !== 9600) continue
    if (profile === 'auto' || profile === 'urano_std') add({ baudRate: rate, stopBits: 2 })
    if (profile === 'auto') add({ baudRate: rate, stopBits: 2, ...askedTwice })
  }
  return [...found.values()]
}
