import type { LabelRow } from '../../common/printing/labels'
import { foldWords } from '../shell/words/formats'

/** One label for each whole piece on the shelf. */
export const copiesFromStock = (rows: readonly Pick<LabelRow, 'id' | 'stock'>[]): Record<string, string> =>
  Object.fromEntries(rows.map(({ id, stock }) => [id, String(Math.min(1000, Math.max(0, Math.floor(stock))))]))

export function linesWith(rows: readonly LabelRow[], typed: string): readonly LabelRow[] {
  const words = foldWords(typed).trim()
  if (!words) return rows
  return rows.filter(({ name, variant_description, sku, barcode }) =>
    foldWords([name, variant_description, sku, barcode].join(' ')).includes(words),
  )
}

export const nameOf = ({ name, variant_description }: LabelRow): string =>
  [name, variant_description].filter(Boolean).join(' ')

/** How many places of the last sheet stay free; nothing where it is used up whole. */
export function placesLeft(
  labels: number,
  { startPosition, columns, rows }: { startPosition: number; columns: number; rows: number },
): number {
  const places = columns * rows
  const used = (startPosition - 1 + labels) % places
  return used && places - used
}
