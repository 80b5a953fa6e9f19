/*
 * Turns the category and subcategory names of an import row into the names under which the product
 * is stored. All categories are held in memory and matched by a normalized key; a missing one is
 * reused from another place, created or refused, and a match that was switched off or deleted is
 * made active again. The caller announces each row with startRow, asks for its place, and calls
 * takeRowBack if the row fails, so that memory follows the database.
 */
import { foldSearchText, normalizedImportHeader } from '../../../../common/text'
import type { Db } from '../../../database/connection'
import { categories } from '../../../database/schema/catalog'
import { statement } from '../../../database/statements'
import { insertRow } from '../../../database/write-row'
import type { CategoryRow } from '../../categories'

/**
 * Names with equal keys count as the same category. One whose first form is empty is keyed by the
 * second.
 */
const keyOf = (name: string): string => normalizedImportHeader(name) || foldSearchText(name)
const isMain = (category: Known) => !category.parent_id

type Known = CategoryRow & { key: string }
const known = (category: CategoryRow): Known => ({ ...category, key: keyOf(category.name) })

export type CategoryContext = {
  line: number
  create: boolean
  stamp: string
  counts: { categoriesCreated: number; categoriesReused: number }
  warn(warning: string): void
}

/** The categories that the sheet's rows name, found in any spelling and created where they are missing. */
export class ImportCategories {
  /**
   * Kept in step by hand: new rows are pushed and revived ones changed in place, so later rows of
   * the sheet see them without another query.
   */
  #all: Known[] = []
  /** Categories that serve in another place than their own, by the place. The operator is told once of each. */
  readonly #reused = new Map<string, Known>()
  /** What the current row did, should it be taken back. */
  #row = { written: false, reused: [] as string[] }

  /**
   * Holds keys, not names, so a different spelling in the sheet still matches.
   */
  readonly #groups: ReadonlySet<string>

  constructor(
    private readonly db: Db,
    /** The categories of the whole sheet: no subcategory takes the name of one that is still to come. */
    groups: Iterable<string>,
  ) {
    this.#groups = new Set([...groups].map(keyOf))
    this.#reload()
  }

  /**
   * Needed before each row, or taking one back would also forget what earlier rows reused.
   */
  startRow(): void {
    this.#row = { written: false, reused: [] }
  }

  /**
   * Undo the row's database writes first, because the reload reads the table as it then stands. A
   * forgotten place warns again when a later row reuses it.
   */
  takeRowBack(): void {
    for (const place of this.#row.reused) this.#reused.delete(place)
    if (this.#row.written) this.#reload()
  }

  #reload(): void {
    this.#all = statement<CategoryRow>(this.db, 'SELECT * FROM categories ORDER BY sort_order, id').all().map(known)
  }

  /** The names under which a product is stored for the category and subcategory of its row. */
  place(category: string, subcategory: string, context: CategoryContext): { category: string; subcategory: string } {
    const main = category ? this.#main(category, context) : undefined
    // If "Cervejas" stands under "Bebidas", a row with the category "Cervejas" is stored as
    // Bebidas / Cervejas, and its own subcategory is dropped.
    const above = main && this.#above(main)
    // What stands under another category here has no subcategories of its own.
    if (above) return { category: above.name, subcategory: main.name }
    // Without leave to create, an unknown category keeps the row's spelling here; only a
    // subcategory makes it an error.
    if (!subcategory) return { category: main?.name ?? category, subcategory }
    if (!category) throw new Error('Informe a categoria principal antes da subcategoria.')
    if (!main)
      throw new Error(
        `A categoria principal “${category}” precisa estar cadastrada para usar a subcategoria “${subcategory}”.`,
      )
    return { category: main.name, subcategory: this.#sub(main, subcategory, context).name }
  }

  #above({ parent_id }: CategoryRow): Known | undefined {
    return parent_id ? this.#all.find(({ id }) => id === parent_id) : undefined
  }

  /**
   * Where several match, the one with the highest sort order wins, then the highest id.
   */
  #last(matches: (category: Known) => boolean): Known | undefined {
    return this.#all.findLast(matches)
  }

  #main(name: string, context: CategoryContext): CategoryRow | undefined {
    const key = keyOf(name)
    const main = this.#last(one => isMain(one) && one.key === key)
    if (main || !context.create) return main && this.#revive(main, context)
    const warning = `a categoria “${name}” já existia no catálogo e foi reaproveitada sem duplicação.`
    // No main category matched, so what is reused here normally stands under another one, which
    // `place` then puts above it.
    return this.#reuse(key, key, warning, context) ?? this.#create({ name, color: '#2563eb' }, context)
  }

  #sub(main: CategoryRow, name: string, context: CategoryContext): CategoryRow {
    const key = keyOf(name)
    const sub = this.#last(one => one.parent_id === main.id && one.key === key)
    if (sub) return this.#revive(sub, context)
    const warning = `a subcategoria “${name}” já existia e foi reaproveitada sem duplicação.`
    // The place joins the parent's id and the key, so the same name under two main categories is
    // warned of separately. Reuse is tried even when nothing may be created.
    const other = this.#reuse(`${main.id}\0${key}`, key, warning, context)
    if (other) return other
    if (!context.create) throw new Error(`A subcategoria “${name}” ainda não está cadastrada em “${main.name}”.`)
    // A name that the sheet also uses as a category is created as a main one, ready for the rows
    // that need it there.
    return this.#create({ name, parent_id: this.#groups.has(key) ? null : main.id, color: '#60a5fa' }, context)
  }

  /** Names are unique among all categories, wherever they stand. */
  #reuse(place: string, key: string, warning: string, context: CategoryContext): CategoryRow | undefined {
    const before = this.#reused.get(place)
    const other = before ?? this.#last(one => one.key === key)
    if (!other) return undefined
    if (!before) {
      this.#reused.set(place, other)
      this.#row.reused.push(place)
      context.counts.categoriesReused++
      context.warn(`Linha ${context.line}: ${warning}`)
    }
    return this.#revive(other, context)
  }

  #create(category: Partial<CategoryRow>, { stamp, counts }: CategoryContext): CategoryRow {
    // The new category goes last: orders 0 and 4 give 5, and an empty table gives 0.
    const sort_order = Math.max(-1, ...this.#all.map(one => one.sort_order)) + 1
    const id = insertRow(this.db, categories, { ...category, sort_order, created_at: stamp, updated_at: stamp })
    // Read back so that memory also holds the columns that the insert did not set.
    const row = known(statement<CategoryRow>(this.db, 'SELECT * FROM categories WHERE id = ?').get(id)!)
    this.#all.push(row)
    this.#row.written = true
    counts.categoriesCreated++
    return row
  }

  /**
   * Parents are revived first, up to the top, since an active subcategory may stand under an
   * inactive category. One that is already active costs no write.
   */
  #revive(category: CategoryRow, context: CategoryContext): CategoryRow {
    const { stamp } = context
    const above = this.#above(category)
    if (above) this.#revive(above, context)
    if (category.active === 1 && !category.deleted_at) return category
    this.#row.written = true
    statement(this.db, "UPDATE categories SET active = 1, deleted_at = '', updated_at = ? WHERE id = ?").run(
      stamp,
      category.id,
    )
    // Changes the same object that the list holds, so the next row finds it active.
    return Object.assign(category, { active: 1, deleted_at: '' })
  }
}
