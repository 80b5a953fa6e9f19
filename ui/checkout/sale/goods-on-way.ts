import { pos, usePos } from '../../pos/state'

/** A till that hears nothing for so long is given back. */
const patienceMs = 5000

/**
 * Codes that were read are still being looked up. Whether the goods of all of them come into the sale: each that does
 * touches a line. One that is unknown, or asks something first, does not.
 */
export function allGoodsCome(): Promise<boolean> {
  let { touchedLine } = pos()
  return new Promise(resolve => {
    const settle = (come: boolean) => {
      stop()
      clearTimeout(latest)
      resolve(come)
    }
    const stop = usePos.subscribe((now, before) => {
      if (now.lookups === before.lookups) return
      const came = now.lookups < before.lookups && now.touchedLine !== touchedLine
      touchedLine = now.touchedLine
      if (!came || !now.lookups) settle(came)
    })
    const latest = setTimeout(settle, patienceMs, false)
  })
}
