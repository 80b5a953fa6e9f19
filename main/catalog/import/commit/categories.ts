import { foldSearchText, normalizedImportHeader } from '../../../../common/text'
import type { Db } from '../../../database/connection'
import { categories } from '../../../database/schema/catalog'
import { statement } from '../../../database/statements'
import { insertRow } from '../../../sale/rows'
import { type CategoryRow, ensureProductCategory } from '../../categories'

const keyOf = (name: string): string => normalizedImportHeader(name) || foldSearchText(name)
const isMain = (category: Known) => !category.parent_id

type Known = CategoryRow & { key: string }
const known = (category: CategoryRow): Known => ({ ...category, key: keyOf(category.name) })

export type CategoryContext = {
  line: number
  create: boolean
  stamp: string
  userId: number | null
  counts: { categoriesCreated: number; categoriesReused: number }
  warn(warning: string): void
}

/** The categories that the sheet's rows name, found in any spelling and created where they are missing. */
export class ImportCategories {
  #all: Known[] = []

  constructor(private readonly db: Db) {
    this.reload()
  }

  /** After a row that was taken back, with the categories that it had created. */
  reload(): void {
    this.#all = statement<CategoryRow>(this.db, 'SELECT * FROM categories ORDER BY sort_order, id').all().map(known)
  }

  /** The names under which a product is stored for the category and subcategory of its row. */
  place(category: string, subcategory: string, context: CategoryContext): { category: string; subcategory: string } {
    const main = category ? this.#main(category, context) : undefined
    if (!subcategory) return { category: main?.name ?? category, subcategory }
    if (!category) throw new Error('Informe a categoria principal antes da subcategoria.')
    if (!main)
      throw new Error(
        `A categoria principal “${category}” precisa estar cadastrada para usar a subcategoria “${subcategory}”.`,
      )
    return { category: main.name, subcategory: this.#sub(main, subcategory, context).name }
  }

  #last(matches: (category: Known) => boolean): Known | undefined {
    return this.#all.findLast(matches)
  }

  #main(name: string, context: CategoryContext): CategoryRow | undefined {
    const key = keyOf(name)
    const main = this.#last(one => isMain(one) && one.key === key)
    if (main || !context.create) return main && this.#revive(main, context)
    const other = this.#last(one => one.key === key)
    if (other) {
      context.counts.categoriesReused++
      context.warn(
        `Linha ${context.line}: a categoria “${name}” já existia no catálogo e foi reaproveitada sem duplicação.`,
      )
      return this.#revive(other, context)
    }
    const stored = ensureProductCategory(this.db, name, context.stamp, context.userId)
    return this.#created('name = ?', stored, context)
  }

  #sub(main: CategoryRow, name: string, context: CategoryContext): CategoryRow {
    const key = keyOf(name)
    const sub = this.#last(one => one.parent_id === main.id && one.key === key)
    if (sub) return this.#revive(sub, context)
    const other = this.#last(one => one.key === key)
    if (other) {
      context.counts.categoriesReused++
      context.warn(`Linha ${context.line}: a subcategoria “${name}” já existia e foi reaproveitada sem duplicação.`)
      return this.#revive(other, context)
    }
    if (!context.create) throw new Error(`A subcategoria “${name}” ainda não está cadastrada em “${main.name}”.`)
    const id = insertRow(this.db, categories, {
      name,
      parent_id: main.id,
      color: '#60a5fa',
      sort_order: Math.max(0, ...this.#all.map(({ sort_order }) => sort_order)) + 1,
      created_at: context.stamp,
      updated_at: context.stamp,
    })
    return this.#created('id = ?', id, context)
  }

  #created(condition: string, value: string | number, { counts }: CategoryContext): CategoryRow {
    const row = known(statement<CategoryRow>(this.db, `SELECT * FROM categories WHERE ${condition}`).get(value)!)
    this.#all.push(row)
    counts.categoriesCreated++
    return row
  }

  #revive(category: CategoryRow, { stamp }: CategoryContext): CategoryRow {
    if (category.active === 1 && !category.deleted_at) return category
    statement(this.db, "UPDATE categories SET active = 1, deleted_at = '', updated_at = ? WHERE id = ?").run(
      stamp,
      category.id,
    )
    return Object.assign(category, { active: 1, deleted_at: '' })
  }
}
