import { foldSearchText } from '../../../../common/text'
import type { ResultOf } from '../../../../main/program/channels'
import type { Found } from '../../main/records/search'

export type Mode = 'copy' | 'stock'
export type Kind = 'products' | 'customers' | 'suppliers'

/** A line to choose: a record, or in a transfer one size of a product. */
export type Choice = {
  key: string
  productId: number
  variantId: number
  name: string
  /** Barcode or document, as the line shows it. */
  code: string
  /** All that a scanner may read of it. */
  codes: readonly (string | undefined)[]
  phone: string
  unit: string
  stock: number
  available: number
  /** Why it can't go to another company; '' when it can. */
  reason: string
  sizes: number
}

type Size = NonNullable<Found['rows'][number]['variants']>[number]

export const kindNames: Record<Kind, string> = {
  products: 'produtos',
  customers: 'clientes',
  suppliers: 'fornecedores',
}

export const isFound = (answer: ResultOf<'branches:search'> | undefined): answer is Found =>
  answer !== undefined && 'rows' in answer

/** The lines for what was found. Of a product in sizes, the size that was looked for or scanned comes first. */
export function choicesOf(rows: Found['rows'], mode: Mode, kind: Kind, search: string): Choice[] {
  const sought = wordsOf(search)
  const meant = ({ name, barcode, sku }: Size) => {
    const own = wordsOf(`${name} ${barcode} ${sku}`)
    return sought.filter(word => own.includes(word)).length
  }
  return rows.flatMap((row): Choice[] => {
    const isProduct = kind === 'products'
    const whole: Choice = {
      key: String(row.id),
      productId: row.id,
      variantId: 0,
      name: row.name,
      code: isProduct ? row.barcode || row.sku || 'Sem código global' : row.document || 'Sem documento',
      codes: [row.barcode, row.sku],
      phone: row.phone,
      unit: row.unit ?? '',
      stock: row.stock ?? 0,
      available: row.available ?? 0,
      reason: row.reason ?? '',
      sizes: row.variants?.length ?? 0,
    }
    if (mode === 'copy' || !row.variants?.length) return [whole]
    const sizes = row.variants.toSorted((one, other) => meant(other) - meant(one))
    return sizes.map(size => ({
      ...whole,
      key: `${row.id}:${size.id}`,
      variantId: size.id,
      name: `${row.name} / ${size.name}`,
      code: size.barcode || size.sku || whole.code,
      codes: [size.barcode, size.sku, ...whole.codes],
      stock: size.stock,
      available: size.available,
    }))
  })
}

/** What has exactly this code. Where that has to be chosen it is nothing, nor is it what only holds these figures. */
export function meantBy(code: string, choices: readonly Choice[]): Choice | undefined {
  const [only, another] = choices.filter(({ codes }) => codes.includes(code))
  return another ? undefined : only
}

const wordsOf = (text: string): string[] => foldSearchText(text).split(/\s+/).filter(Boolean)

/** "2,5" as people write it; what is no amount ("-2", "1e9", "1.000,5") is refused by who stores it. */
export const quantityOf = (typed: string): number =>
  /^\d+([.,]\d+)?$/.test(typed.trim()) ? Number(typed.replace(',', '.')) : Number.NaN
