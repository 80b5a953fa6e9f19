import { arc, line, pie } from 'd3-shape'

export type Point = readonly [x: number, y: number]

/** Straight from point to point: between two days there is nothing to be read. */
export const linePath = (points: readonly Point[]): string => line()(points as [number, number][]) ?? ''

/** The parts of a ring around 0, 0, clockwise from the top, in the order of the amounts; none for what is 0 or less. */
export function ringPaths(amounts: readonly number[], outer: number, inner: number): string[] {
  const part = arc().padAngle(0.02)
  const parts = pie<number>().sort(null)(amounts.map(amount => Math.max(0, amount)))
  return parts.map(({ startAngle, endAngle }) =>
    endAngle > startAngle ? (part({ startAngle, endAngle, innerRadius: inner, outerRadius: outer }) ?? '') : '',
  )
}
