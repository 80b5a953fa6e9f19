/*
 * Joins a transfer's id and note with the names and barcodes of its goods into one folded text;
 * hub.ts fills `searched` in older files with it.
 */
import { type Fields, listOf, textOf } from '../../../../common/fields'
import { foldSearchText } from '../../../../common/text'

/** By what somebody looks for a transfer. */
export function searchedText(id: unknown, note: unknown, lines: unknown): string {
  const goods = listOf(lines).flatMap(({ name, variantName, barcode, variantBarcode }: Fields) => [
    name,
    variantName,
    barcode,
    variantBarcode,
  ])
  return foldSearchText([id, note, ...goods].map(textOf).filter(Boolean).join(' '))
}
