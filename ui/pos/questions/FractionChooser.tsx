import { Box, GlassWater, Package } from 'lucide-react'
import { type Fields, numberOf, textOf } from '../../../common/fields'
import {
  applyPackageSaleMode,
  type FractionOption,
  fractionPresetFields,
  normalizedFractionOptions,
} from '../../../common/pricing/fractions'
import { baseUnitOf, packageFactor, salePackageUnit } from '../../../common/pricing/package'
import { saleUnitTable } from '../../../common/pricing/units'
import { MenuEntry } from '../../shell/kit/choices/MenuEntry'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { moneyText } from '../../shell/kit/fields/money-text'
import { useScans } from '../../shell/scanner/use-scans'
import { formatQuantity3 } from '../../shell/words/formats'
import { handleProductScan } from '../cart/scan'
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

  // Another product: it is sold, and this one waits.
  const menu = useScans(code => handleProductScan(code, true), '[role="dialog"]')

  return (
    <Modal title="Como vender" onClose={closeQuestion}>
      <p className="quiet">{textOf(product.name)}</p>
      <div className="menu" ref={menu}>
        <MenuEntry
          icon={Box}
          small={`Por ${saleUnitTable[unit].label}`}
          amount={priceOf('unit')}
          onClick={() => choose('unit')}
        >
          Avulso
        </MenuEntry>
        <MenuEntry
          icon={Package}
          small={`${salePackageUnit(product)} com ${formatQuantity3(packageFactor(product))} ${unit}`}
          amount={priceOf('package')}
          onClick={() => choose('package')}
        >
          Embalagem fechada
        </MenuEntry>
        {optionsOf(product).map(option => (
          <MenuEntry
            key={option.id}
            icon={GlassWater}
            small={`${formatQuantity3(option.quantity)} ${option.unit}`}
            amount={moneyText(option.price)}
            onClick={() => choose('preset', fractionPresetFields(option))}
          >
            {option.label}
          </MenuEntry>
        ))}
      </div>
    </Modal>
  )
}
