/*
 * Sets the stock of one simple product from two typed figures: the whole packages and what has
 * been used of opened ones. Used-up packages are taken off the stock first, then stock, count note
 * and audit entry are written in one transaction. The answer carries the product as it reads after
 * the commit.
 */
import { idOf, isSet, textOf } from '../../../common/fields'
import { productPackageInfo } from '../../../common/pricing/package'
import { decimals } from '../../../common/pricing/rounding'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { noteStockCount } from '../../stock/absolute-stock'
import { afterCatalogChange } from '../after-change'
import { decorateProductRow } from '../decorate'
import { setStock } from '../price-and-stock/stock'
import { productById } from '../product-rows'
import { typedNumber } from './rules'

type StockSet = { id: number; stock: unknown; stockInUse?: unknown; reason?: string }

/** Corrects a component's stock without leaving the combo that uses it. */
export function setComponentStock({ id, stock, stockInUse = 0, reason = '' }: StockSet) {
  if (!idOf(id)) throw new Error('Componente inválido.')
  const total = typedNumber(stock)
  if (!Number.isFinite(total)) throw new Error('Informe um saldo de estoque válido.')
  const opened = typedNumber(stockInUse)
  if (!Number.isFinite(opened) || opened < 0) throw new Error('Informe um saldo em uso válido.')
  const product = productById(idOf(id))
  if (!product) throw new Error('Componente não encontrado.')
  if (isSet(product.recipe_enabled)) throw new Error('Escolha um produto simples para ajustar como componente.')
  if (product.product_type === 'service') throw new Error('Serviços não possuem estoque.')

  // What was used of whole packages is stock that is gone.
  const capacity = productPackageInfo(product).inUseCapacityBase
  // With a capacity of 1000, a total of 5 and 2300 in use, 2 packages are gone: 3 stay in stock
  // and 300 in use. The tiny addition counts a quotient that falls just short of a whole number as
  // whole: 0.3 / 0.1 gives 2.9999999999999996, which would round down to 2.
  const packages = Math.floor((opened + 0.00000001) / capacity)
  const nextStock = decimals(decimals(total, 3) - packages, 3)
  const nextInUse = Math.max(0, decimals(opened - packages * capacity, 3))
  const stamp = now()
  state.db
    .transaction(() => {
      // The amount in use is passed along because `setStock` would otherwise put it to 0 for goods
      // sold by weight or metre. It throws for a product in sizes whose sum differs, and then
      // nothing is stored. `product` is still the row from before, which the audit entry needs for
      // its previous figures.
      setStock(product, nextStock, stamp, nextInUse)
      noteStockCount({
        product,
        newStock: nextStock,
        reason: textOf(reason) || 'Ajuste feito dentro do cadastro do combo',
        stamp,
        userId: state.currentOperator?.id,
      })
      audit(state.currentOperator?.id, 'product.component_stock_set', {
        productId: product.id,
        previous: product.stock,
        nextStock,
        previousInUse: product.stock_in_use,
        nextInUse,
        reason: textOf(reason),
      })
    })
    .immediate()
  afterCatalogChange({ ids: [product.id], reason: 'do ajuste de estoque do componente', source: 'component-stock' })
  return { ok: true as const, product: decorateProductRow(productById(product.id)!) }
}
