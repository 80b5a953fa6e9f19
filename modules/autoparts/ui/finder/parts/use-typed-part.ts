import { useEffect, useRef } from 'react'
import { handleProductScan } from '../../../../../ui/pos/cart/scan'
import type { CounterPart } from '../../../main/counter/search'

/** Carmakers' own numbers are shorter. */
export const printedBarcode = /^\d{12,14}$/

/** Of a shop's own labels, and of small goods. */
const figures = /^\d{8,}$/

type Typed = {
  text: string
  /** What is shown answers this text. */
  answered: boolean
  parts: readonly CounterPart[]
  total: number
  onPick(part: CounterPart): void
  onClear(): void
  /** One of them has to be chosen first. */
  onSeveral?(): void
}

/**
 * Enter behind a name or a number: the only part that was found is meant. A scanner presses it long before the answer is
 * there, and so does whoever knows the number by heart.
 */
export function useTypedPart(typed: Typed): () => void {
  const { text, answered, parts, total, onPick, onClear, onSeveral } = typed
  const waiting = useRef('')

  function enter() {
    waiting.current = answered ? '' : text
    if (!answered) return
    if (text && total === 1 && parts[0]) return onPick(parts[0])
    if (total || !figures.test(text)) return onSeveral?.()
    // Something that goes with every car.
    onClear()
    handleProductScan(text, true)
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each answer.
  useEffect(() => {
    if (answered && text && waiting.current === text) enter()
  }, [answered, text])
  return enter
}
