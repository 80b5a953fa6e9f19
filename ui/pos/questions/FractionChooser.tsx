import { Box, GlassWater, Package } from 'lucide-react'
import { type Fields, numberOf, textOf } from '../../../common/pricing/fields'
import {
  applyPackageSaleMode,
  type FractionOption,
  fractionPresetFields,
  normalizedFractionOptions,
} from '../../../common/pricing/fractions'
import { baseUnitOf, packageFactor, salePackageUnit } from '../../../common/pricing/package'
import { saleUnitTable } from '../../../common/pricing/units'
import { Icon } from '../../shell/kit/buttons/Icon'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { moneyText } from '../../shell/kit/fields/money-text'
import { formatQuantity3 } from '../../shell/tables/formats'
import type { EntryOptions, OpenQuestion } from '../types'
import { answer, closeQuestion } from './answer'

function optionsOf(product: Fields): FractionOption[] {
  try {
    return normalizedFractionOptions(product.fraction_options_json, product)
  } catch {
    return []
  }
}

/** The same goods loose, as a closed package, or as one of their portions. */
export function FractionChooser({ question }: { question: OpenQuestion }) {
  const { product } = question
  const unit = baseUnitOf(product)
  const priceOf = (mode: string) => moneyText(numberOf((applyPackageSaleMode(product, mode) as Fields).price))
  const choose = (fractionMode: EntryOptions['fractionMode'], change: Fields = {}) =>
    answer(question, change, question.quantity, { fractionMode, minimumQuantity: 1, quantityStep: 1 })
  const content = `${formatQuantity3(packageFactor(product))} ${unit}`

  return (
    <Modal title="Como vender" onClose={closeQuestion}>
      <p className="quiet">{textOf(product.name)}</p>
      <div className="menu">
        <button type="button" onClick={() => choose('unit')}>
          <Icon of={Box} />
          <span className="two">
            Avulso
            <small className="quiet">Por {saleUnitTable[unit].label}</small>
          </span>
          <b className="amount">{priceOf('unit')}</b>
        </button>
        <button type="button" onClick={() => choose('package')}>
          <Icon of={Package} />
          <span className="two">
            Embalagem fechada
            <small className="quiet">
              {salePackageUnit(product)} com {content}
            </small>
          </span>
          <b className="amount">{priceOf('package')}</b>
        </button>
        {optionsOf(product).map(option => (
          <button key={option.id} type="button" onClick={() => choose('preset', fractionPresetFields(option))}>
            <Icon of={GlassWater} />
            <span className="two">
              {option.label}
              <small className="quiet">
                {formatQuantity3(option.quantity)} {option.unit}
              </small>
            </span>
            <b className="amount">{moneyText(option.price)}</b>
          </button>
        ))}
      </div>
    </Modal>
  )
}
