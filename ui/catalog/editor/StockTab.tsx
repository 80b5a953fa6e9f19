/*
 * Lays out the price and stock sections of the product that useEditor supplies. A few flags,
 * worked out from the product and the editor's mode, decide which sections stand. A boxed product
 * shows a remark where the size editor would be and, outside fashion, a second quantity-price
 * editor for the box. Both of those editors receive the same record and the same edit function, so
 * what they change lands in the one product that the other sections read.
 */
import { unitPriceOf } from '../../../common/catalog/prices'
import { isSet, textOf } from '../../../common/fields'
import { BranchStock531 } from '../../../modules/branches/ui/BranchStock531'
import { useEditor } from './editor'
import { BoxAndLoose } from './price/BoxAndLoose'
import { boxFigures, isBoxed, isCountedGoods } from './price/boxes'
import { PriceSection } from './price/PriceSection'
import { Promotion } from './price/Promotion'
import { QuantityPriceRuleEditor } from './price/QuantityPriceRuleEditor'
import { Surcharge } from './price/Surcharge'
import { productIdOf } from './product'
import { shownPrice } from './save/changes'
import { Returnable } from './stock/Returnable'
import { StockSection } from './stock/StockSection'
import { FashionVariationsEditor } from './variants/FashionVariationsEditor'
import { VariantsGrid } from './variants/VariantsGrid'

/**
 * Kinds that get no size grid. A blank product_type is read as 'product', which is not listed
 * here, so such a product does get one.
 */
const withoutSizes = ['service', 'weight', 'meter', 'kit']

/** What it costs, what it is sold for and how much of it there is. */
export function StockTab() {
  const { product, edit, mode } = useEditor()
  // Autoparts wins when both modes are on: the product is then treated as an ordinary one, not as
  // a garment.
  const fashion = mode.fashion && !mode.autoparts
  const boxed = isBoxed(product)
  const counted = isCountedGoods(product)
  // Consulted only when the product is neither boxed nor fashion. A garment gets its variations
  // editor whatever its kind, and a boxed product gets no size editor at all.
  const hasSizes = !isSet(product.recipe_enabled) && !withoutSizes.includes(textOf(product.product_type) || 'product')
  return (
    <>
      <BranchStock531 productId={productIdOf(product)} />
      <Surcharge />
      {boxed && (
        <p className="remark">
          <b>Grade preservada</b> Para editar tamanhos e cores, desligue o fracionamento. Os dois controles ficam
          separados para não misturar saldos.
        </p>
      )}
      {!boxed && (fashion ? <FashionVariationsEditor /> : hasSizes && <VariantsGrid />)}
      <PriceSection />
      {!fashion && counted && (
        <QuantityPriceRuleEditor
          record={product}
          title={boxed ? 'Atacarejo do avulso' : 'Atacarejo por quantidade'}
          normal={boxed ? unitPriceOf(product) : shownPrice(product)}
          onChange={edit}
        />
      )}
      {boxed && !fashion && (
        <QuantityPriceRuleEditor
          record={product}
          place="package_quantity_price_"
          unit="caixa"
          title="Atacarejo da caixa"
          normal={boxFigures(product).packagePrice}
          onChange={edit}
        />
      )}
      {!fashion && !mode.autoparts && counted && <BoxAndLoose />}
      <StockSection />
      {!mode.autoparts && <Returnable />}
      <Promotion />
    </>
  )
}
