import { type ReactNode, useEffect, useRef, useState } from 'react'
import { questionOf } from '../model/destination'
import type { InvoiceReviewItem } from '../model/line'

/*
 * A long list is drawn in parts: those far down when one comes near, so that three hundred lines open as fast as twenty,
 * and with each typed key the one part that it is in.
 */

const size = 20

export type ListPart = { lines: readonly InvoiceReviewItem[]; isFirst: boolean }

export const partsOf = (lines: readonly InvoiceReviewItem[]): ListPart[] =>
  Array.from({ length: Math.ceil(lines.length / size) }, (_, at) => {
    return { lines: lines.slice(at * size, (at + 1) * size), isFirst: at === 0 }
  })

/** For `memo`: the lines are those that are drawn already, and so is all the rest. */
export const isSamePart = <Props extends ListPart>(before: Props, now: Props): boolean =>
  before.lines.length === now.lines.length &&
  before.lines.every((line, at) => line === now.lines[at]) &&
  (Object.keys(now) as (keyof Props)[]).every(name => name === 'lines' || before[name] === now[name])

/** Holds the place of a part until it is needed. */
export function WhenNear({
  lines,
  isFirst,
  lineHeight,
  children,
}: ListPart & {
  /** About as high as one line, in rem. */
  lineHeight: number
  children(): ReactNode
}) {
  const [drawn, draw] = useState(isFirst)
  const place = useRef<HTMLDivElement>(null)
  useEffect(() => {
    if (drawn || !place.current) return
    const nearby = { root: place.current.closest('.work'), rootMargin: '800px' }
    const observer = new IntersectionObserver(([entry]) => entry?.isIntersecting && draw(true), nearby)
    observer.observe(place.current)
    return () => observer.disconnect()
  }, [drawn])
  if (drawn) return children()
  const isAsked = lines.some(line => questionOf(line, true))
  const height = `${lines.length * lineHeight}rem`
  return <div ref={place} style={{ height }} data-question={isAsked || undefined} />
}
