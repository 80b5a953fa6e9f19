import { productNameKey } from '../../../common/catalog/keys'
import { type Fields, isSet } from '../../../common/fields'
import { normalizedFractionOptions } from '../../../common/pricing/fractions'
import { sellsByPackage } from '../../../common/pricing/package'
import type { CostChange } from '../../../common/reports/cost-repair'
import { type KitComponent, kitComponents, kitsAmong } from '../../catalog/kits'
import { type ProductRow, type VariantRow, variantsByProduct } from '../../catalog/product-rows'
import { statement } from '../../database/statements'
import { messageOf } from '../../frame/failure'
import { state } from '../../frame/state'
import { lineAtPrice } from '../../sale/pricing/price-lines'
import type { SaleLine } from '../../sale/sale-line'
import type { SoldAlike } from './sold-lines'

export type CostNow = { product: { id: number; name: string }; cost: number; match: CostChange['match'] }
export type Unmatched = { reason: string }

/** All that a line's cost depends on: whole products would take longer to read than all else here. */
const needed = [
  'id',
  'name',
  'cost',
  'unit',
  'product_type',
  'package_unit',
  'package_quantity',
  'fraction_sale_enabled',
  'fraction_options_json',
  'sale_package_unit',
  'recipe_enabled',
  'recipe_items_json',
  'recipe_stock_mode',
  'recipe_allow_negative',
  'stock',
] as const satisfies readonly (keyof ProductRow)[]
type Product = Pick<ProductRow, (typeof needed)[number]>

/** The plus leaves the index to the names: nearly all products are active. */
const current = "+active = 1 AND COALESCE(deleted_at, '') = ''"

/** A size or colour stands behind the product's name. */
const productNameOf = ({ description, variant_name }: Pick<SoldAlike, 'description' | 'variant_name'>): string => {
  const ending = ` • ${variant_name}`
  return variant_name && description.endsWith(ending) ? description.slice(0, -ending.length) : description
}

/** "Suco • Meia caixa": a portion stands there, too, but no field names it. */
const withoutPortion = (name: string): string => name.split(' • ').slice(0, -1).join(' • ')

/** What lines would cost the shop, were they sold today. The sale itself works it out. */
export function costsNow(sold: readonly SoldAlike[]): (CostNow | Unmatched)[] {
  const keys = new Map<string, string>()
  const keyOf = (name: string) => {
    const key = keys.get(name) ?? productNameKey(name)
    keys.set(name, key)
    return key
  }
  for (const name of sold.map(productNameOf)) {
    keyOf(name)
    keyOf(withoutPortion(name))
  }
  const products = productsNamed([...new Set(keys.values())])
  const costOf = costsAsSold(products)

  return sold.map(line => {
    const name = productNameOf(line)
    const key = keyOf(name)
    const named = products.get(key) ?? []
    const only = key && named.length === 1 ? named[0] : undefined
    const its = [...named, ...(products.get(keyOf(withoutPortion(name))) ?? [])]
    const product = only ?? its.find(({ id }) => id === line.product_id)
    if (product) return costOf(line, product, only ? 'Nome exato' : 'Cadastro original')
    return { reason: named.length ? 'Mais de um produto possui este nome.' : 'Produto atual não encontrado pelo nome.' }
  })
}

function productsNamed(keys: readonly string[]): Map<string, Product[]> {
  const products = new Map<string, Product[]>()
  for (const { key, ...product } of statement<Product & { key: string }>(
    state.db,
    `SELECT ${needed}, pdv_product_name_key(name) AS key FROM products
     WHERE pdv_product_name_key(name) IN (SELECT value FROM json_each(?)) AND ${current}`,
  ).all(JSON.stringify(keys))) {
    const named = products.get(key)
    if (named) named.push(product)
    else products.set(key, [product])
  }
  return products
}

type Way = Pick<SaleLine, 'unit' | 'stock_quantity' | 'cost' | 'fraction'>

function costsAsSold(products: ReadonlyMap<string, readonly Product[]>) {
  const ids = [...products.values()].flatMap(named => named.map(({ id }) => id))
  const variants = variantsByProduct(ids)
  const kits = kitsOf(ids)
  const known = new Map<string, Way[] | Unmatched>()

  return (line: SoldAlike, product: Product, match: CostNow['match']): CostNow | Unmatched => {
    const sizes = (variants.get(product.id) ?? []).filter(({ active }) => active === 1)
    const size = sizes.find(({ id, name }) => id === line.variant_id && isNamed(name, line.variant_name))
    if (!size && sizes.length && !isSet(product.fraction_sale_enabled))
      return { reason: 'O tamanho ou a cor que foi vendida não existe mais neste produto.' }
    const key = `${product.id}:${size?.id}`
    const ways = known.get(key) ?? waysToSell(product, size ?? null, kits)
    known.set(key, ways)
    if ('reason' in ways) return ways
    const costs = new Set(ways.filter(way => isSoldSo(line, way)).map(({ cost }) => cost))
    // Where the line doesn't tell in which of the product's packages or portions it was sold, its cost stays.
    if (costs.size !== 1) return { reason: 'O produto não é mais vendido nesta unidade ou embalagem.' }
    return { product, cost: [...costs][0]!, match: size ? 'Variação atual' : match }
  }
}

const isNamed = (name: string, asSold: string) => !asSold || productNameKey(name) === productNameKey(asSold)

/** Older lines name a portion's measure where it is counted now: what it takes from the stock tells it. */
const isSoldSo = (line: SoldAlike, { unit, stock_quantity, fraction }: Way): boolean =>
  (!line.unit ||
    line.unit.toUpperCase() === unit.toUpperCase() ||
    fraction?.mode === 'preset' ||
    fraction?.mode === 'variant') &&
  (!line.stock_each || Math.abs(line.stock_each - stock_quantity) < 0.00001)

/** A kit that cannot be put together today must not stand in the way of all others. */
function kitsOf(ids: readonly number[]): (id: number) => KitComponent[] {
  try {
    const kits = kitsAmong(state.db, ids)
    return id => kits.get(id) ?? []
  } catch {
    return id => kitComponents(state.db, id)
  }
}

/** One of it, by itself, as a closed package and in each portion that it is offered in. */
function waysToSell(
  product: Product,
  size: VariantRow | null,
  kitOf: (id: number) => KitComponent[],
): Way[] | Unmatched {
  const price = { price: 1, regularPrice: 1, creditPriced: false }
  try {
    const catalog = { product: product as ProductRow, kit: kitOf(product.id) }
    const portions = normalizedFractionOptions(product.fraction_options_json, product)
    const ways: Fields[] = [
      { fraction_mode: 'unit' },
      { fraction_mode: 'package' },
      ...portions.map(({ id }) => ({ fraction_mode: 'preset', fraction_preset_id: id })),
    ]
    return (sellsByPackage(product) ? ways : [{}]).map(way =>
      lineAtPrice({ ...way, quantity: 1 }, catalog, size, price),
    )
  } catch (error) {
    // A combo or a kit that could not be sold today either.
    return { reason: messageOf(error) }
  }
}
