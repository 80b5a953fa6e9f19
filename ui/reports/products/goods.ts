import { type Fields, listOf, textOf } from '../../../common/fields'
import { recordOf, storedRecord } from '../../../common/json'
import { foldSearchText } from '../../../common/text'
import { compareTexts } from '../../shell/words/formats'
import type { ProductSelection } from '../store'

/** Everything that one can choose from, as far as it is loaded. */
export type Goods = {
  products: readonly Fields[]
  suppliers: readonly Fields[]
  categories: readonly Fields[]
}

const mostSuppliers = 160

const namesOf = (values: readonly unknown[]): string[] =>
  [...new Set(values.map(textOf))].filter(Boolean).sort(compareTexts)

const attributesOf = (product: Fields): Fields[] =>
  listOf(product.variants).map(({ attributes, attributes_json }) => ({
    ...storedRecord(attributes_json),
    ...recordOf(attributes),
  }))

/** What clothes are told apart by. */
export function fashionOf(products: readonly Fields[]) {
  const variants = products.flatMap(attributesOf)
  return {
    collections: namesOf(products.map(product => product.fashion_collection)),
    genders: namesOf(products.map(product => product.fashion_gender)),
    sizes: namesOf(variants.map(({ size }) => size)),
    colors: namesOf(variants.map(({ color }) => color)),
  }
}

const isIn = (chosen: readonly string[], value: unknown, none: string): boolean =>
  chosen.length === 0 || chosen.includes(textOf(value) || none)

export const productsIn = ({ products }: Goods, { categories, subcategories }: ProductSelection): readonly Fields[] =>
  products.filter(
    ({ category, subcategory }) =>
      isIn(categories, category, 'Sem categoria') && isIn(subcategories, subcategory, 'Sem subcategoria'),
  )

export function suppliersFor({ suppliers }: Goods, { search }: ProductSelection): readonly Fields[] {
  const wanted = foldSearchText(search)
  return suppliers
    .filter(({ name, phone, document }) =>
      foldSearchText([name, phone, document].map(textOf).join(' ')).includes(wanted),
    )
    .slice(0, mostSuppliers)
}

/** Those of the chosen categories; all of them while none is chosen. */
export const subcategoriesOf = (categories: readonly Fields[], chosen: readonly string[]): Fields[] =>
  categories.filter(
    ({ parent_id, parent_name }) => parent_id && (chosen.length === 0 || chosen.includes(textOf(parent_name))),
  )

/** Another choice of categories: a subcategory whose category is gone would leave nothing over. */
export function withCategories(
  all: readonly Fields[],
  categories: string[],
  chosen: readonly string[],
): Pick<ProductSelection, 'categories' | 'subcategories'> {
  const left = new Set(subcategoriesOf(all, categories).map(({ name }) => textOf(name)))
  return { categories, subcategories: chosen.filter(name => categories.length === 0 || left.has(name)) }
}
