import { normalizedImportHeader } from '../../../common/text'
import type { SheetRow, SheetSale } from './rows'

/* The lines that other programs and people put below their sales. Taken for sales, they would double what the shop sold. */

const sum = /^(sub ?)?(total|totais|soma)( (geral|d[aeo]s?|dia|mes|periodo|vendas?|vendido|\d+))*$/

/** Whether a row begins with the words of a sum, such as "Total do dia". */
export const isCalledSum = (row: SheetRow): boolean =>
  sum.test(normalizedImportHeader(Object.values(row).find(text => text.trim()) ?? ''))

const holdsFiguresOnly = (row: SheetRow): boolean => Object.values(row).every(text => /^(r\$)?[\s\d.,-]*$/i.test(text))

/** The place of a sum without words: the last line, if it holds figures only and is alone without a number and a day. */
export function bareSumIn(rows: readonly SheetRow[], sales: readonly (SheetSale | null)[]): number | undefined {
  const last = sales.findLastIndex(sale => sale)
  const isBare = (sale: SheetSale | null | undefined) => !!sale?.isUndated && !sale.number
  const isAlone = last > 0 && sales.findIndex(isBare) === last
  return isAlone && holdsFiguresOnly(rows[last]!) ? last : undefined
}
