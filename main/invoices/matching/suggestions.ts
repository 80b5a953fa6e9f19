import { textOf } from '../../../common/fields'
import type { IncomingInvoiceItem } from '../../../common/purchasing/invoice'
import { digitsOf, foldSearchText } from '../../../common/text'
import { SearchableTexts } from '../../catalog/searchable-texts'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'

type Known = { id: number; name: string; category: string | null; ncm: string | null; updated_at: string }
type Candidate = Known & { folded: string }

export type IncomingProductSuggestion = {
  product: { id: number; name: string } | null
  category: string
  /** From 0 to 1. */
  confidence: number
  reason: 'similar_product' | 'same_ncm' | ''
}

const mostTokens = 8
const mostCandidates = 80
/** From here on a name is near enough to lend its category. */
const similar = 0.48

/** The words that tell something: "de" and "2l" are in every other name. */
const tokensOf = (folded: string): string[] => [
  ...new Set(folded.split(/[^a-z0-9]+/).filter(token => token.length >= 3)),
]

const sliceSize = 500

/** What the catalog has that resembles the unknown lines of one invoice. */
export class CatalogNames {
  /** The latest changed first, their names beside them under place + 1. */
  readonly #products: readonly Candidate[]
  readonly #names: SearchableTexts
  readonly #found = new Map<string, number[]>()
  #categories: Map<string, string> | null = null

  private constructor(products: readonly Candidate[], names: SearchableTexts) {
    this.#products = products
    this.#names = names
  }

  /** Reads every product for sale, a slice at a time. */
  static *read(): Generator<undefined, CatalogNames> {
    const products: Candidate[] = []
    for (let last = 0; ; ) {
      const slice = statement<Known>(
        state.db,
        `SELECT id, name, category, ncm, updated_at FROM products
         WHERE id > ? AND +active = 1 AND +COALESCE(deleted_at, '') = '' ORDER BY id LIMIT ${sliceSize}`,
      ).all(last)
      for (const product of slice) products.push(Object.assign(product, { folded: foldSearchText(product.name) }))
      if (slice.length < sliceSize) break
      last = slice.at(-1)!.id
      yield
    }
    products.sort((one, other) =>
      one.updated_at === other.updated_at ? other.id - one.id : one.updated_at < other.updated_at ? 1 : -1,
    )
    const names = new SearchableTexts()
    for (const [place, { folded }] of products.entries()) {
      if (place % sliceSize === 0) yield
      names.set(place + 1, folded)
    }
    return new CatalogNames(products, names)
  }

  suggest({ description, ncm }: Pick<IncomingInvoiceItem, 'description' | 'ncm'>): IncomingProductSuggestion {
    const folded = foldSearchText(description)
    const tokens = tokensOf(folded).slice(0, mostTokens)
    const best = this.#candidates(tokens)
      .map(product => ({ product, score: scoreOf(product, { folded, tokens, ncm }) }))
      .sort((one, other) => other.score - one.score || one.product.id - other.product.id)[0]

    const found = { product: best?.product ?? null, confidence: best?.score ?? 0 }
    if (best && best.score >= similar)
      return { ...found, category: textOf(best.product.category), reason: 'similar_product' }
    const category = this.#categoryOf(ncm)
    return { ...found, category, reason: category ? 'same_ncm' : '' }
  }

  /** The latest changed products whose name holds one of the words, be it within another. */
  #candidates(tokens: readonly string[]): Candidate[] {
    const places = new Set(tokens.flatMap(token => this.#placesOf(token)))
    return [...places]
      .sort((one, other) => one - other)
      .slice(0, mostCandidates)
      .map(place => this.#products[place - 1]!)
  }

  #placesOf(token: string): number[] {
    const known = this.#found.get(token) ?? this.#names.withAll([token]).slice(0, mostCandidates)
    this.#found.set(token, known)
    return known
  }

  /** Where most goods with the same fiscal code stand. */
  #categoryOf(ncm: string): string {
    if (!ncm) return ''
    this.#categories ??= commonCategories(this.#products)
    return this.#categories.get(ncm) ?? ''
  }
}

function scoreOf(
  product: Candidate,
  { folded, tokens, ncm }: { folded: string; tokens: readonly string[]; ncm: string },
): number {
  if (product.folded === folded) return 1
  const names = tokensOf(product.folded)
  const hits = tokens.filter(token => names.includes(token)).length
  const precision = names.length ? hits / names.length : 0
  const sameNcm = ncm !== '' && digitsOf(product.ncm) === ncm
  return 0.68 * (hits / tokens.length) + 0.22 * precision + (sameNcm ? 0.1 : 0)
}

/** For each fiscal code its most common category, as written on the product that was changed last. */
function commonCategories(products: readonly Candidate[]): Map<string, string> {
  const groups = new Map<string, Map<string, { written: string; count: number }>>()
  for (const product of products) {
    const [ncm, written] = [digitsOf(product.ncm), textOf(product.category)]
    if (!ncm || !written) continue
    const categories = groups.get(ncm) ?? new Map<string, { written: string; count: number }>()
    const group = categories.get(written.toLowerCase()) ?? { written, count: 0 }
    group.count++
    groups.set(ncm, categories.set(written.toLowerCase(), group))
  }
  const common = new Map<string, string>()
  for (const [ncm, categories] of groups) {
    // Between equal ones the first: its product was changed later.
    let most = { written: '', count: 0 }
    for (const group of categories.values()) if (group.count > most.count) most = group
    common.set(ncm, most.written)
  }
  return common
}
