import { idOf, textOf } from '../../../common/fields'
import { roundCurrency, soundAmount } from '../../../common/money'
import { isServiceType } from '../../../common/pricing/catalog-price'
import { consumeRecipeComponentBalance, usedOfPackage } from '../../../common/pricing/package'
import { prepareAutomaticCode } from '../../catalog/codes/automatic'
import { findProductNameConflict } from '../../catalog/conflicts'
import { setPrices } from '../../catalog/price-and-stock/prices'
import { moveStock } from '../../catalog/price-and-stock/stock'
import { type ProductRow, productById } from '../../catalog/product-rows'
import { componentsOf, normalizeProductRecipeForSave } from '../../catalog/recipes'
import { products } from '../../database/schema/catalog'
import { insertRow, updateRow } from '../../database/write-row'
import { state } from '../../frame/state'
import { moveGoods } from '../../stock/movement'

/** The closed package of an invoice as a product of its own, made of so many loose ones. */
export type InvoiceCombo = {
  name: string
  /** One that was chosen in place of a new one. */
  chosenId: unknown
  quantity: number
  unit: string
  /** 0 for none. */
  price: number
  /** A combo that is there keeps its price. */
  keepsPrice: boolean
  /** What a new one costs without a price of its own; 0: what its parts cost. */
  usualPrice: number
}

/** Sells a closed package from the stock of what is in it, and the contents loose. */
export function configureInvoiceCombo(loose: ProductRow, combo: InvoiceCombo, stamp: string) {
  const { name, quantity } = combo
  if (!name || name.length > 160) throw new Error('Informe um nome de até 160 caracteres para o combo.')
  if (loose.recipe_enabled === 1 || isServiceType(loose.product_type))
    throw new Error('Escolha um produto avulso com estoque para ser a origem do combo.')
  if (!(quantity > 0 && quantity <= 1_000_000)) throw new Error('Informe a quantidade utilizada por combo.')
  const known = knownCombo(loose, combo)
  const price = known && combo.keepsPrice ? 0 : combo.price
  if (!(price >= 0)) throw new Error('Informe um preço válido para o combo.')

  sellLoose(loose, stamp)
  if (!known) return { id: createCombo(productById(loose.id)!, combo, stamp), created: true }
  if (price > 0) {
    updateRow(state.db, products, known.id, { cloud_payload_hash: '', cloud_synced_at: '', updated_at: stamp })
    setPrices([known.id], { price })
  }
  return { id: known.id, created: false }
}

/** The combo that is there already: the chosen one, or one of that name. Made of anything else, it is not meant. */
function knownCombo(loose: ProductRow, { name, chosenId, quantity, unit }: InvoiceCombo): ProductRow | null {
  const known = productById(idOf(chosenId) || (findProductNameConflict(name)?.id ?? 0))
  if (idOf(chosenId) && (!known || known.deleted_at))
    throw new Error('O combo selecionado não está mais disponível. Revise o vínculo.')
  if (!known) return null
  const parts = componentsOf(known)
  const own = parts.filter(part => part.componentProductId === loose.id)
  const isSame =
    known.recipe_enabled === 1 &&
    known.active === 1 &&
    own.length === 1 &&
    (idOf(chosenId) > 0 || parts.length === 1) &&
    Math.abs(own[0]!.quantity - quantity) < 0.00000001 &&
    own[0]!.unit === unit
  if (!isSame) throw new Error(`Já existe “${name}” com outro cadastro ou composição. Escolha outro nome para o combo.`)
  return known
}

/** What was sold by the box and loose is sold loose alone. What is left of an opened box joins the stock. */
function sellLoose(loose: ProductRow, stamp: string): void {
  const { stockAfter } = consumeRecipeComponentBalance(loose)
  const opened = stockAfter - loose.stock
  if (opened) moveGoods(loose.id, opened, { reason: 'Embalagem aberta somada ao estoque avulso', inUse: 0, stamp })
  updateRow(state.db, products, loose.id, {
    fraction_sale_enabled: 0,
    package_quantity: 1,
    package_unit: textOf(loose.unit) || 'UN',
    cloud_payload_hash: '',
    cloud_synced_at: '',
    updated_at: stamp,
  })
  moveStock(loose.id, 0, { stamp, inUse: usedOfPackage(productById(loose.id)!) })
}

function createCombo(loose: ProductRow, { name, quantity, unit, price, usualPrice }: InvoiceCombo, stamp: string) {
  const part = {
    componentProductId: loose.id,
    componentCatalogKey: textOf(loose.cloud_sync_key),
    componentName: loose.name,
    quantity,
    unit,
  }
  const { category, brand, ncm, cest, cfop, csosn, cst, origin, supplier_id } = loose
  const combo = normalizeProductRecipeForSave({
    name,
    category,
    brand,
    price: soundAmount(price || usualPrice || roundCurrency(loose.price * quantity)),
    recipe_enabled: 1,
    recipe_items_json: [part],
    recipe_stock_mode: 'auto',
    recipe_allow_negative: 0,
    ncm,
    cest,
    cfop,
    csosn,
    cst,
    origin: origin || '0',
    supplier_id,
    created_at: stamp,
    updated_at: stamp,
  })
  return insertRow(state.db, products, prepareAutomaticCode({ sku: '', ...combo }) as unknown as Partial<ProductRow>)
}
