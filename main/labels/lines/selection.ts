/*
 * Turns the loose ids, keys and quantities of a request into checked lines with a number of
 * copies. chosenKeys makes the keys distinct and parses them; selectLabels then matches them
 * against the rows that its caller has loaded and settles the copies of each line. chosenProducts
 * takes plain product ids and needs no rows. What cannot be used ends in a message for the user,
 * except for single bad product ids, which are dropped.
 */
import { textOf } from '../../../common/fields'
import { grouped } from '../../../common/grouped'
import { recordOf } from '../../../common/json'
import type { LabelRow } from '../../../common/printing/labels'

const mostProducts = 2000
const mostLabels = 10_000
const mostCopies = 1000

type LabelKey = { key: string; productId: number; variantId: number | null }
export type ChosenLine = LabelRow & { copies: number }
export type LabelSelection = { selections: ChosenLine[]; total: number }

const listed = (ids: unknown): unknown[] => (Array.isArray(ids) ? ids : [])

/** The products that a screen asks for. */
export function chosenProducts(ids: unknown): number[] {
  const chosen = new Set(
    listed(ids)
      .map(Number)
      .filter(id => Number.isSafeInteger(id) && id > 0),
  )
  if (!chosen.size || chosen.size > mostProducts) throw new Error('Selecione de 1 a 2.000 produtos por impressão.')
  return [...chosen]
}

export function parseKey(key: string): LabelKey {
  // A bare 12 is product 12, and v:12:34 is its variation 34. Other text leaves product undefined,
  // which becomes NaN and is refused below.
  const [, product, variant] = /^([1-9]\d*)$/.exec(key) ?? /^v:([1-9]\d*):([1-9]\d*)$/.exec(key) ?? []
  const productId = Number(product)
  const variantId = variant === undefined ? null : Number(variant)
  if (!Number.isSafeInteger(productId) || !Number.isSafeInteger(variantId ?? 1))
    throw new Error('Seleção de etiqueta inválida. Abra novamente a central.')
  return { key, productId, variantId }
}

/** The keys of a request, each once. */
export function chosenKeys(ids: unknown): LabelKey[] {
  const keys = new Set(listed(ids).map(String))
  if (!keys.size || keys.size > mostProducts) throw new Error('Selecione de 1 a 2.000 produtos ou variações.')
  return [...keys].map(parseKey)
}

/** Which lines get labels, and how many each. The key of a product means all of its sizes. */
export function selectLabels(
  rows: readonly LabelRow[],
  keys: readonly LabelKey[],
  quantities: unknown,
  copies: number,
): LabelSelection {
  const byKey = new Map(rows.map(row => [row.id, row]))
  const byProduct = new Map(grouped(rows, row => String(row.product_id)))
  const given = recordOf(quantities)
  // Keyed by row, so that a line reached both through its product and through its own key is
  // printed once. The later key settles its copies.
  const chosen = new Map<string, ChosenLine>()
  for (const { key, productId, variantId } of keys) {
    const one = byKey.get(key)
    // The key of a variation without a row gives no lines, rather than the other sizes of its
    // product.
    const lines = one ? [one] : variantId === null ? (byProduct.get(String(productId)) ?? []) : []
    if (!lines.length) throw new Error('Produto ou variação excluído/inativo. Atualize a seleção das etiquetas.')
    // The line's own quantity goes before the one given for the key. If key 7 has 5 and v:7:2 has
    // 1, the sizes of product 7 get 5 each, but variation 2 gets 1.
    for (const row of lines) chosen.set(row.id, { ...row, copies: copiesOf(given[row.id] ?? given[key], copies) })
  }
  const selections = [...chosen.values()]
  const total = selections.reduce((sum, line) => sum + line.copies, 0)
  // Lines with 0 copies stay in the selection, so a batch made of nothing else is stopped here.
  if (total < 1 || total > mostLabels)
    throw new Error('O lote deve conter de 1 a 10.000 etiquetas. Divida lotes maiores.')
  return { selections, total }
}

function copiesOf(given: unknown, usual: number): number {
  const text = textOf(given)
  // Empty text means the usual number, whereas the text 0 leaves the line without labels.
  if (!text) return usual
  if (!/^\d+$/.test(text) || Number(text) > mostCopies)
    throw new Error('Quantidade de etiquetas: use um inteiro entre 0 e 1.000.')
  return Number(text)
}
