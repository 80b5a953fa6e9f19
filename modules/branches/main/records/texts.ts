import { textOf } from '../../../../common/fields'
import { foldSearchText } from '../../../../common/text'
import { SearchableTexts } from '../../../../main/catalog/searchable-texts'
import { statement } from '../../../../main/database/statements'
import { type Company, hasTable } from '../hub/books'

type Row = { id: number; name: string; category: string; live: number; text: string }
/** Its name is folded, by which they are in order. */
type Good = { id: number; name: string; category: string }

type Catalog = {
  /** The last change that is in it. */
  seq: number
  texts: SearchableTexts
  /** All that is sold, by name. */
  goods: Good[]
  categories: { name: string; total: number }[]
}

/** What is read of a whole catalog is kept: while somebody types, only products that changed are read again. */
const known = new Map<string, Catalog>()

export const forgetBranchTexts = (): void => known.clear()

/** Above this many changes reading everything again is quicker. */
const mostSingleChanges = 2000

const read = ({ db }: Company, ids: readonly number[] | null): Row[] =>
  statement<Row>(
    db,
    `SELECT id, name, COALESCE(category, '') AS category, active = 1 AND COALESCE(deleted_at, '') = '' AS live,
       concat_ws(char(10), name, barcode, sku, category, brand,
       (SELECT group_concat(concat_ws(char(10), name, barcode, sku), char(10)) FROM product_variants
        WHERE product_id = products.id AND active = 1)) AS text
     FROM products ${ids ? 'WHERE id IN (SELECT value FROM json_each(?))' : ''}`,
  ).all(...(ids ? [JSON.stringify(ids)] : []))

/** Products as the other company sells them, until something changes there. */
export function catalogOf(company: Company): Catalog {
  const { db, tenantId } = company
  // An older file doesn't say what has changed in it.
  const tells = hasTable(db, 'pos_search_changes')
  const seq = tells
    ? (statement<number>(db, 'SELECT COALESCE(MAX(seq), 0) FROM pos_search_changes').pluck().get() as number)
    : 0
  const before = known.get(tenantId)
  if (tells && before?.seq === seq) return before
  const changed =
    tells && before && before.seq < seq
      ? (statement<number>(db, 'SELECT product_id FROM pos_search_changes WHERE seq > ?')
          .pluck()
          .all(before.seq) as number[])
      : null
  const catalog =
    before && changed && changed.length <= mostSingleChanges
      ? catalogWith(read(company, changed), seq, before, new Set(changed))
      : catalogWith(read(company, null), seq)
  known.set(tenantId, catalog)
  return catalog
}

function catalogWith(rows: readonly Row[], seq: number, before?: Catalog, changed?: ReadonlySet<number>): Catalog {
  const texts = before?.texts ?? new SearchableTexts()
  for (const id of changed ?? []) texts.delete(id)
  for (const { id, text } of rows) texts.set(id, foldSearchText(text))
  const goods = before?.goods.filter(({ id }) => !changed?.has(id)) ?? []
  for (const { id, name, category, live } of rows)
    if (live) goods.push({ id, name: foldSearchText(textOf(name)), category })
  goods.sort(byName)
  return { seq, texts, goods, categories: categoriesOf(goods) }
}

const inOrder = (one: string, other: string): number => (one < other ? -1 : one > other ? 1 : 0)

const byName = (one: Good, other: Good): number => inOrder(one.name, other.name) || one.id - other.id

function categoriesOf(goods: readonly Good[]): Catalog['categories'] {
  const totals = new Map<string, number>()
  for (const { category } of goods) totals.set(category, (totals.get(category) ?? 0) + 1)
  return [...totals]
    .map(([name, total]) => ({ name, total }))
    .sort((one, other) => inOrder(foldSearchText(one.name), foldSearchText(other.name)))
}
