import { useLayoutEffect } from 'react'

/**
 * A double press takes up to half a second. Whoever has the money in hand and reads fast presses soon after, and only once:
 * that counts. A PIX has a code that the customer has yet to see, so nobody has received it as soon as that.
 */
const readingMs = { inHand: 500, pix: 1000 }

/**
 * Whoever confirms that money has come in must have read what is asked. Enter is the habit of every sale: one that is
 * pressed sooner was meant for the step before, wherever that stood. The next one counts.
 */
export function useTimeToRead(question: string, asked: keyof typeof readingMs): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: another question has to be read anew.
  useLayoutEffect(() => {
    let readAt = Number.POSITIVE_INFINITY
    // The time runs from when it was drawn, which a busy page does late.
    let frame = requestAnimationFrame(() => {
      frame = requestAnimationFrame(() => {
        readAt = performance.now() + readingMs[asked]
      })
    })
    function rest(event: KeyboardEvent) {
      const { key, altKey, ctrlKey, repeat, timeStamp } = event
      if (key !== 'Enter' || altKey || ctrlKey || (timeStamp >= readAt && !repeat)) return
      event.preventDefault()
      event.stopImmediatePropagation()
    }
    window.addEventListener('keydown', rest, true)
    return () => {
      cancelAnimationFrame(frame)
      window.removeEventListener('keydown', rest, true)
    }
  }, [question, asked])
}
