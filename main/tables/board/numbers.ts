import { numberOf, textOf } from '../../../common/fields'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import type { RestaurantTable } from '../types'

type Named = Pick<RestaurantTable, 'code' | 'name'>

const standard = /^(?:mesa|comanda)?[\s_\-#]*(\d+)(?:\s+[•-].*)?$/i

/** The number by which everybody knows a table: "05", "Mesa 5" and "Comanda #5" are 5, "Mesa 5A" and "VIAGEM" have none. */
export function standardRestaurantTableNumberR2121({ code, name }: Named): number {
  for (const text of [code, name]) {
    const number = Number(standard.exec(textOf(text))?.[1])
    if (number >= 1 && number <= 9999) return number
  }
  return 0
}

const activeCodes = (): string[] =>
  statement<string>(state.db, 'SELECT code FROM restaurant_tables WHERE active = 1').pluck().all() as string[]

/** Numbers, from 1 on, that no active table has as its code. */
export function* freeNumbers(): Generator<number, never> {
  const used = new Set(activeCodes().map(code => textOf(code).toUpperCase()))
  for (let number = 1; ; number++) if (!used.has(String(number))) yield number
}

/** What the editor proposes for a new table: "Varanda 7" has taken the 7 as well. */
export function nextNumber(): { next: number } {
  const used = new Set(activeCodes().map(code => Number(/\d+/.exec(code)?.[0])))
  let next = 1
  while (used.has(next)) next++
  return { next }
}

/** A whole number that somebody asked for, within its limits; without one the usual. */
export const wholeBetween = (least: number, most: number, asked: unknown, usual: number): number =>
  Math.min(most, Math.max(least, Math.trunc(numberOf(asked) || usual)))
