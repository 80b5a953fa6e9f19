import { textOf } from '../../../common/fields'
import type { IncomingInvoiceItem } from '../../../common/purchasing/invoice'
import { digitsOf, foldSearchText } from '../../../common/text'
import { codeIdentity, ownersOf } from '../../catalog/codes/identity'
import { productById } from '../../catalog/product-rows'
import { SearchableTexts } from '../../catalog/searchable-texts'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'

type Known = { id: number; name: string; category: string | null; ncm: string; updated_at: string; folded: string }

export type IncomingProductSuggestion = {
  product: { id: number; name: string } | null
  category: string
  /** From 0 to 1. */
  confidence: number
  reason: 'similar_product' | 'same_ncm' | ''
}

/**
 * The known goods in an unknown package. An invoice names a crate by its own barcode, and the bottle as it is taxed: two
 * crates are no two bottles, so somebody has to say what becomes of them.
 */
export function productInside({
  ean,
  taxableGtin,
}: Pick<IncomingInvoiceItem, 'ean' | 'taxableGtin'>): IncomingProductSuggestion | null {
  const [owner, ...others] = ean === taxableGtin ? [] : ownersOf(codeIdentity(taxableGtin))
  const product = owner && !others.length && productById(owner.product_id)
  return product ? { product, category: textOf(product.category), confidence: 1, reason: 'similar_product' } : null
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

/** The latest changed first. */
const byChange = (one: Known, other: Known): number =>
  one.updated_at === other.updated_at ? other.id - one.id : one.updated_at < other.updated_at ? 1 : -1

/** What the catalog has that resembles the unknown lines of one invoice. */
export class CatalogNames {
  readonly #products = new Map<number, Known>()
  readonly #names = new SearchableTexts()
  readonly #byNcm = new Map<string, Known[]>()
  /** What was found for a word or a fiscal code, which many lines share. */
  readonly #holding = new Map<string, Known[]>()
  readonly #categories = new Map<string, string>()

  /** Reads every product for sale, a slice at a time. */
  static *read(): Generator<undefined, CatalogNames> {
    const names = new CatalogNames()
    for (let last = 0; ; ) {
      const slice = statement<Known>(
        state.db,
        `SELECT id, name, category, ncm, updated_at, '' AS folded FROM products
         WHERE id > ? AND +active = 1 AND +COALESCE(deleted_at, '') = '' ORDER BY id LIMIT ${sliceSize}`,
      ).all(last)
      for (const product of slice) names.#add(product)
      if (slice.length < sliceSize) return names
      last = slice.at(-1)!.id
      yield
    }
  }

  #add(product: Known): void {
    product.folded = foldSearchText(product.name)
    product.ncm = digitsOf(product.ncm)
    this.#products.set(product.id, product)
    this.#names.set(product.id, product.folded)
    if (!product.ncm || !textOf(product.category)) return
    const same = this.#byNcm.get(product.ncm)
    if (same) same.push(product)
    else this.#byNcm.set(product.ncm, [product])
  }

  suggest({ description, ncm }: Pick<IncomingInvoiceItem, 'description' | 'ncm'>): IncomingProductSuggestion {
    const folded = foldSearchText(description)
    const tokens = tokensOf(folded).slice(0, mostTokens)
    const [best] = this.#candidates(tokens)
      .map(product => ({ product, score: scoreOf(product, { folded, tokens, ncm }) }))
      .sort((one, other) => other.score - one.score || one.product.id - other.product.id)

    const found = { product: best?.product ?? null, confidence: best?.score ?? 0 }
    if (best && best.score >= similar)
      return { ...found, category: textOf(best.product.category), reason: 'similar_product' }
    const category = this.#categoryOf(ncm)
    return { ...found, category, reason: category ? 'same_ncm' : '' }
  }

  /** The latest changed products whose name holds one of the words, be it within another. */
  #candidates(tokens: readonly string[]): Known[] {
    const products = new Set(tokens.flatMap(token => this.#namesWith(token)))
    return [...products].sort(byChange).slice(0, mostCandidates)
  }

  #namesWith(token: string): Known[] {
    const known = this.#holding.get(token)
    if (known) return known
    const products = this.#names.withAll([token]).map(id => this.#products.get(id)!)
    const latest = products.sort(byChange).slice(0, mostCandidates)
    this.#holding.set(token, latest)
    return latest
  }

  /** Where most goods with the same fiscal code stand, as written on the one that was changed last. */
  #categoryOf(ncm: string): string {
    const known = this.#categories.get(ncm)
    if (known !== undefined) return known
    const groups = new Map<string, { count: number; latest: Known }>()
    for (const product of this.#byNcm.get(ncm) ?? []) {
      const name = textOf(product.category).toLowerCase()
      const { count, latest } = groups.get(name) ?? { count: 0, latest: product }
      groups.set(name, { count: count + 1, latest: byChange(product, latest) < 0 ? product : latest })
    }
    const [most] = [...groups.values()].sort(
      (one, other) => other.count - one.count || byChange(one.latest, other.latest),
    )
    const category = textOf(most?.latest.category)
    this.#categories.set(ncm, category)
    return category
  }
}

function scoreOf(
  product: Known,
  { folded, tokens, ncm }: { folded: string; tokens: readonly string[]; ncm: string },
): number {
  if (product.folded === folded) return 1
  const names = tokensOf(product.folded)
  const hits = tokens.filter(token => names.includes(token)).length
  const precision = names.length ? hits / names.length : 0
  const sameNcm = ncm !== '' && product.ncm === ncm
  return 0.68 * (hits / tokens.length) + 0.22 * precision + (sameNcm ? 0.1 : 0)
}
