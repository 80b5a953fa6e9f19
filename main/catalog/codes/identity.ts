import { productCodeKey } from '../../../common/catalog/keys'
import { type Fields, isSet, listOf, textOf } from '../../../common/fields'
import { statement } from '../../database/statements'
import { Failure, messageOf } from '../../frame/failure'
import { state } from '../../frame/state'
import { type ProductRow, productById, type VariantRow } from '../product-rows'
import { codeFields } from './schema'

/** What makes two codes one, however they were typed: "0789" and "789" open the same product. */
export const codeIdentity = (value: unknown): string => productCodeKey(value, 'sku')

const distinctCodes = (values: unknown[]): string[] => [...new Set(values.map(codeIdentity).filter(Boolean))]

export type CodeOwner = { kind: 'product' | 'variant'; owner_id: number; product_id: number; name: string }

/** Everybody who has a code: one, unless an older version let it be given twice. */
export function ownersOf(code: string): CodeOwner[] {
  if (!code) return []
  const rows = statement<CodeOwner>(
    state.db,
    'SELECT kind, owner_id, product_id, name FROM pdv_catalog_codes422 WHERE code = ?',
  ).all(code)
  const seen = new Set<string>()
  return rows.filter(({ kind, owner_id }) => !seen.has(kind + owner_id) && seen.add(kind + owner_id))
}

/** The codes that name a product by themselves, whoever else may have them. */
export function ownCodes(row: Fields): string[] {
  const boxes = isSet(row.fraction_sale_enabled)
  return distinctCodes([
    row.barcode,
    row.scale_code,
    ...(boxes ? [row.sale_unit_barcode, row.sale_package_barcode] : []),
    ...(boxes ? listOf(row.fraction_options_json).flatMap(({ barcode, code }) => [barcode, code]) : []),
  ])
}

/** Every code of a product; without an internal code its number is one. */
const productCodes = (row: Fields, id = 0): string[] =>
  distinctCodes([textOf(row.sku) || (id > 0 ? id : ''), ...ownCodes(row)])

type Exception = { productId?: number; variantsToo?: boolean }

function assertFree(codes: readonly string[], { productId = 0, variantsToo = false }: Exception): void {
  for (const code of codes) {
    const owner = ownersOf(code).find(
      ({ kind, product_id }) => product_id !== productId || (kind === 'variant' && !variantsToo),
    )
    if (!owner) continue
    const product = productById(owner.product_id)
    const variant = owner.kind === 'variant' ? ` (variação de “${product?.name}”)` : ''
    const inactive = product?.active === 1 ? '' : ' — produto inativo'
    throw new Error(
      `O código ${code} já pertence a “${owner.name}”${variant}${inactive}, nesta empresa. Abra esse cadastro em Produtos ou informe outro código.`,
    )
  }
}

/** Refuses a product whose code somebody else has, and says who. `id` is 0 for a new one. */
export function assertUnique(row: Fields, id = 0): void {
  assertFree(productCodes(row, id), { productId: id })
  for (const { field, label } of codeFields) {
    const key = productCodeKey(row[field], field)
    if (!key) continue
    const others = statement<Pick<ProductRow, 'id' | 'name' | 'sku'>>(
      state.db,
      `SELECT id, name, sku FROM products WHERE pdv_product_code_key(${field}, '${field}') = ?
         AND COALESCE(deleted_at, '') = '' AND ${field} <> '' AND id <> ? LIMIT 5`,
    ).all(key, id)
    if (!others.length) continue
    const names = others.map(other => `“${other.name}” (cód. ${textOf(other.sku) || other.id})`).join(', ')
    throw new Error(
      `${label} ${textOf(row[field])} já pertence a ${names}. Use um código exclusivo. Veja “Códigos repetidos” em Produtos.`,
    )
  }
}

/** What to tell when the database refused a code: as precise as it can still be found out. */
export function describeConflict(row: Fields, id = 0): Error {
  try {
    assertFree(productCodes(row, id), { productId: id })
  } catch (error) {
    return error as Error
  }
  return new Error(
    'Um dos códigos já identifica outro produto ou variação nesta empresa. Abra Produtos → Códigos repetidos e confira também os itens inativos. Seu cadastro não foi alterado.',
  )
}

/** The variants of one product as they are to be stored: apart from each other, from their product and from the rest. */
export function assertVariants(row: Fields, id: number, variants: readonly Fields[]): void {
  const taken = new Map(productCodes(row, id).map(code => [code, textOf(row.name)]))
  for (const variant of variants) {
    const codes = distinctCodes([variant.sku, variant.barcode])
    for (const code of codes) {
      if (taken.has(code))
        throw new Error(`Código repetido ${code} entre “${taken.get(code)}” e “${textOf(variant.name)}”.`)
      taken.set(code, textOf(variant.name))
    }
    assertFree(codes, { productId: id, variantsToo: true })
  }
}

const variantById = (id: number) =>
  statement<VariantRow>(state.db, 'SELECT * FROM product_variants WHERE id = ?').get(id)

/** The one thing for sale that a typed or scanned code means. It never picks one of two. */
export function resolveExact(value: unknown): { product: ProductRow; variant: VariantRow | null } | null {
  const found = ownersOf(codeIdentity(value)).flatMap(owner => {
    const product = productById(owner.product_id)
    const variant = owner.kind === 'variant' ? (variantById(owner.owner_id) ?? null) : null
    const sold = product?.active === 1 && (owner.kind === 'product' || variant?.active === 1)
    return sold ? [{ product, variant, name: owner.name }] : []
  })
  if (found.length > 1) {
    const names = found.map(({ name }) => name).join(', ')
    throw new Error(`Código ${textOf(value)} repetido: ${names}. Corrija os códigos em Produtos antes de vender.`)
  }
  return found[0] ? { product: found[0].product, variant: found[0].variant } : null
}

export type OwnerOfCode = Pick<ProductRow, 'id' | 'name' | 'active' | 'sku' | 'barcode'> &
  Pick<CodeOwner, 'kind' | 'owner_id'> & { code_name: string }

/** Who else has a code; the product being edited and its variants do not count. */
export function findOwner(value: unknown, exceptProductId = 0): OwnerOfCode | null {
  const owners = ownersOf(codeIdentity(value)).flatMap(({ kind, owner_id, product_id, name }) => {
    const product = product_id === exceptProductId ? undefined : productById(product_id)
    if (!product) return []
    const { id, active, sku, barcode } = product
    const shown = kind === 'variant' ? `${product.name} • variação ${name}` : product.name
    return [{ kind, owner_id, code_name: name, id, name: shown, active, sku, barcode }]
  })
  const order = (one: OwnerOfCode) => [one.active === 1 ? 0 : 1, one.kind === 'product' ? 0 : 1, one.owner_id] as const
  owners.sort((one, other) => {
    const [a, b] = [order(one), order(other)]
    return a[0] - b[0] || a[1] - b[1] || a[2] - b[2]
  })
  return owners[0] ?? null
}

const repeatedCode = /código repetido entre produtos ou variações/i

export const isIdentityRefusal = (error: unknown): boolean => repeatedCode.test(messageOf(error))

/** Marks what another computer's change cannot be stored for: that row alone waits, the others go on. */
export function asConflict<E>(error: E): E {
  const unique = /unique.*(products|product_variants)\.(sku|barcode|scale_code)\b/i.test(messageOf(error))
  if (error instanceof Error && (unique || isIdentityRefusal(error)))
    Object.assign(error, { code: 'CATALOG_IDENTITY_CONFLICT' })
  return error
}

export const identityConflict = (message: string) => new Failure('CATALOG_IDENTITY_CONFLICT', message)
