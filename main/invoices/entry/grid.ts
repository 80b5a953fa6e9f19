import { textOf } from '../../../common/fields'
import { parseProductAttributes } from '../../../common/pricing/fractions'
import { priceIn } from '../../../common/purchasing/counted-goods'
import type { InvoiceLineOverride } from '../../../common/purchasing/import'
import { findProductBarcodeConflict, productBarcodeConflictMessage } from '../../catalog/conflicts'
import { createVariantCloudSyncKey } from '../../catalog/keys/product-binding'
import { addSize } from '../../catalog/price-and-stock/sizes'
import { type ProductRow, type VariantRow, variantsOf } from '../../catalog/product-rows'
import { allocateIncomingSku } from '../matching/codes'
import type { Entry } from './entry'
import type { Line } from './line'

/** The place of a garment among the sizes and colours of its model. */
export type GridPlace = { size: string; color: string }

/** The place that a line names; null for goods without one. */
export function gridPlaceOf(asked: InvoiceLineOverride, description: string): GridPlace | null {
  const size = textOf(asked.fashionSize).slice(0, 80)
  const color = textOf(asked.fashionColor).slice(0, 80)
  const isNamed = Boolean(size || color)
  if (asked.newFashionVariant && !isNamed) throw new Error(`Informe tamanho ou cor da nova variação de ${description}.`)
  return isNamed && asked.createFashionVariant !== false ? { size, color } : null
}

/** The size or colour of a known product in which a line enters: the one that is there, or a new one. */
export function sizeInGrid(product: ProductRow, place: GridPlace, line: Line, entry: Entry): VariantRow {
  const { identityMatched, barcode } = line.match
  const all = variantsOf(product.id)
  const sizes = all.filter(({ active }) => active === 1).sort((one, other) => one.id - other.id)
  const same = (one: unknown, other: string) => textOf(one).toLowerCase() === other.toLowerCase()
  const known = sizes.find(size => {
    const attributes = parseProductAttributes(size)
    return same(attributes.size, place.size) && same(attributes.color, place.color)
  })
  if (known && line.asked.newFashionVariant)
    throw new Error(`A opção ${known.name} já existe em ${product.name}. Selecione a variação existente na nota.`)
  if (known) return known

  if (identityMatched)
    throw new Error(
      `O GTIN ${barcode} já identifica ${product.name}. Escolha a variação existente ou confira os códigos antes de criar outra.`,
    )
  if (product.fraction_sale_enabled === 1)
    throw new Error('Não é possível criar uma variação de moda em um produto fracionado.')
  if (!sizes.length && product.stock)
    throw new Error(
      `Distribua o estoque atual de ${product.name} nas variações no cadastro da peça antes de importar a nota.`,
    )
  const conflict = findProductBarcodeConflict(barcode, product.id)
  if (conflict) throw new Error(productBarcodeConflictMessage(conflict))
  return createSize(product, place, line, entry, all.length)
}

/** A place in the grid that is still empty: its goods come in afterwards. */
export function createSize(
  product: ProductRow,
  { size, color }: GridPlace,
  line: Line,
  { supplier, stamp, counts }: Entry,
  position = 0,
): VariantRow {
  const { barcode, supplierCode } = line.match
  const name = [color, size].filter(Boolean).join(' / ')
  const [model, place] = [textOf(product.sku) || supplierCode, codeOf(`${color}-${size}`)]
  const sku = allocateIncomingSku(model && place && `${model}-${place}`, supplier?.id)
  const id = addSize(
    {
      product_id: product.id,
      name,
      attributes_json: JSON.stringify({ size, color }),
      barcode: barcode || null,
      sku,
      cloud_sync_key: createVariantCloudSyncKey(product.id, { name, sku, barcode }),
      cost: line.unitValue,
      // Left empty, it keeps what the model costs.
      price: line.salePrice || product.price || priceIn(line.unit, line.unitValue),
      sort_order: position,
    },
    stamp,
  )
  counts.createdVariants++
  return variantsOf(product.id).find(variant => variant.id === id)!
}

const codeOf = (text: string): string =>
  text
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .replace(/[^A-Za-z0-9]+/g, '-')
    .replace(/^-+|-+$/g, '')
    .toUpperCase()
