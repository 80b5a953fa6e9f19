/*
 * Applies figures sent from the cloud to a product or to its variants. Both commands find the
 * product first and read the figures with figuresOf; a product's go through changeCounted, which
 * guards the stock of combos, and a variant's go through updateSize. A command that changes
 * nothing throws.
 */
import { type Fields, listOf } from '../../../common/fields'
import { variantFractionStockInfo } from '../../../common/pricing/fractions'
import { sentText } from '../../../common/said'
import { products } from '../../database/schema/catalog'
import { updateRow } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import type { CommandResult } from '../../sync/commands/command'
import { resolveLocalVariantReference } from '../keys/references'
import { updateSize } from '../price-and-stock/sizes'
import type { ProductRow, VariantRow } from '../product-rows'
import { figuresOf } from './figures'
import { changeCounted, namedProduct } from './product'

export function changeStock(payload: Fields): CommandResult {
  const product = namedProduct(payload)
  const figures = figuresOf(payload)
  // Emptied fields count as not sent, so a payload of blanks ends here too.
  if (!Object.keys(figures).length) throw new Error('Nenhum campo de estoque informado.')
  changeCounted(product, figures)
  return { productId: product.id }
}

const mostVariants = 120

export function changeVariants(payload: Fields): CommandResult {
  const product = namedProduct(payload)
  // Entries beyond the first 120 are ignored without an error.
  const entries = listOf(payload.variants).slice(0, mostVariants)
  if (!entries.length) throw new Error('Nenhuma variação foi informada.')
  const stamp = now()
  let updated = 0
  for (const entry of entries) {
    const variant = resolveLocalVariantReference(product.id, entry, {
      activeOnly: false,
      allowUnverifiedLocalId: false,
    })
    // An entry that matches no variant of this product is passed over; only when none matches does
    // the command fail.
    if (!variant) continue
    updateSize(variant, newFigures(product, variant, entry), stamp)
    updated++
  }
  if (!updated) throw new Error('Nenhuma variação válida foi encontrada neste produto.')
  updateRow(state.db, products, product.id, { cloud_payload_hash: '', cloud_synced_at: '', updated_at: stamp })
  audit(null, 'product.remote_variants_update', {
    ...{ productId: product.id, updated },
    source: sentText(payload, 80, 'source') || 'cloud',
  })
  return { productId: product.id, variantsUpdated: updated }
}

/** A portion has as many as its product's one stock makes, whatever anybody counted of it. */
function newFigures(product: ProductRow, variant: VariantRow, entry: Fields): Partial<VariantRow> {
  const { max_stock: _, ...figures } = figuresOf(entry)
  const portion = variantFractionStockInfo(product, variant)
  if (!portion.enabled) return figures
  // The small addition makes up for binary fractions: 0.3 / 0.1 comes out just below 3 and would
  // be floored to 2. A negative product stock gives 0 portions.
  const stock = Math.max(0, Math.floor((product.stock + 0.0000005) / portion.stockMultiplier))
  return { ...figures, stock, min_stock: 0 }
}
