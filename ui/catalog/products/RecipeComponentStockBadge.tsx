import { type Fields, listOf, numberOf, textOf } from '../../../common/fields'
import { unitCode } from '../../../common/pricing/units'
import { Notice } from '../../shell/kit/notices/Notice'
import { formatQuantity3 } from '../../shell/words/formats'

const factors: Record<string, number> = { L: 1000, KG: 1000, CM: 0.01, MM: 0.001 }
const factorOf = (unit: string): number => factors[unit] ?? 1

/** What the stock of a part is in the unit in which the combo takes it. */
function componentStock(component: Fields): { unit: string; available: number } {
  const unit = unitCode(component.unit) || 'UN'
  const base = unitCode(component.baseUnit) || 'UN'
  return { unit, available: (numberOf(component.availableBase) * factorOf(base)) / factorOf(unit) }
}

/** The parts from which a combo takes its stock. */
export function RecipeComponentStockBadge({ product }: { product: Fields }) {
  const failure = textOf(product.recipe_error)
  if (failure) return <Notice type="warning">{failure}</Notice>
  const components = listOf(product.recipe_components)
  if (!components.length) return null
  return (
    <ul className="bill" aria-label="Estoque dos produtos vinculados">
      {components.map(component => {
        const { unit, available } = componentStock(component)
        return (
          <li key={numberOf(component.componentProductId)}>
            <span className="two">
              <b>{textOf(component.productName)}</b>
              <small>
                1 combo = {formatQuantity3(component.quantity)} {unit}
              </small>
            </span>
            <small>
              Estoque de origem: {formatQuantity3(available)} {unit}
            </small>
          </li>
        )
      })}
      {product.recipe_stock_mode === 'manual' && (
        <li>
          <small>Componentes permitem {formatQuantity3(product.recipe_physical_available)} combo(s)</small>
        </li>
      )}
    </ul>
  )
}
