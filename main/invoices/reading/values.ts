import { soundAmount } from '../../../common/money'
import { signedCents } from '../../../common/pricing/rounding'
import { digitsOf } from '../../../common/text'
import type { XmlPiece } from './xml'

/** What an element says as a number. What is no number, or less than nothing, is 0; what no shop could mean is refused. */
export function amountOf(piece: XmlPiece | null, name: string): number {
  const amount = Number(piece?.text(name).replace(',', '.') ?? 0)
  return Number.isFinite(amount) ? soundAmount(Math.max(0, amount)) : 0
}

export const textIn = (piece: XmlPiece | null, name: string): string => piece?.text(name) ?? ''

export const digitsIn = (piece: XmlPiece | null, name: string): string => digitsOf(textIn(piece, name))

/** The first of these elements that says something. */
export const firstText = (piece: XmlPiece | null, ...names: string[]): string =>
  names.map(name => textIn(piece, name)).find(text => text !== '') ?? ''

export const wholeCents = (amount: number): number => Math.round(amount * 100)

/** Reais of many parts, added up without what floating numbers leave behind. */
export const sumOf = (amounts: readonly number[]): number => signedCents(amounts.reduce((sum, part) => sum + part, 0))
