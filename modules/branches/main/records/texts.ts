import { foldSearchText } from '../../../../common/text'
import { SearchableTexts } from '../../../../main/catalog/searchable-texts'
import { statement } from '../../../../main/database/statements'
import { type Company, hasTable } from '../hub/companies'

type Row = { id: number; text: string }

/** What is read of a whole catalog is kept: while somebody types, only products that changed are read again. */
const known = new Map<string, { seq: number; texts: SearchableTexts }>()

export const forgetBranchTexts = (): void => known.clear()

/** Above this many changes reading everything again is quicker. */
const mostSingleChanges = 2000

const read = ({ db }: Company, ids: readonly number[] | null): Row[] =>
  statement<Row>(
    db,
    `SELECT id, concat_ws(char(10), name, barcode, sku, category, brand,
       (SELECT group_concat(concat_ws(char(10), name, barcode, sku), char(10)) FROM product_variants
        WHERE product_id = products.id AND active = 1)) AS text
     FROM products ${ids ? 'WHERE id IN (SELECT value FROM json_each(?))' : ''}`,
  ).all(...(ids ? [JSON.stringify(ids)] : []))

function textsOf(company: Company): SearchableTexts {
  const { db, tenantId } = company
  // An older file doesn't say what has changed in it.
  const tells = hasTable(db, 'pos_search_changes')
  const seq = tells
    ? (statement<number>(db, 'SELECT COALESCE(MAX(seq), 0) FROM pos_search_changes').pluck().get() as number)
    : 0
  const before = known.get(tenantId)
  if (tells && before?.seq === seq) return before.texts
  const changed =
    tells && before && before.seq < seq
      ? (statement<number>(db, 'SELECT product_id FROM pos_search_changes WHERE seq > ?')
          .pluck()
          .all(before.seq) as number[])
      : null
  const ids = changed && changed.length <= mostSingleChanges ? changed : null
  const texts = ids ? before!.texts : new SearchableTexts()
  for (const id of ids ?? []) texts.delete(id)
  for (const { id, text } of read(company, ids)) texts.set(id, foldSearchText(text))
  known.set(tenantId, { seq, texts })
  return texts
}

/** The products of a company that hold each of these words. */
export const productsWith = (company: Company, words: readonly string[]): number[] => textsOf(company).withAll(words)
