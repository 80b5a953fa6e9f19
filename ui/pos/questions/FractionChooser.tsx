import { Box, GlassWater, Package } from 'lucide-react'
import { type KeyboardEvent, useRef } from 'react'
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
import { formatQuantity3 } from '../../shell/words/formats'
import { handleProductScan } from '../cart/scan'
import { shortestCode } from '../cart/scanner-ear'
import { pos } from '../state'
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

  /** Nothing is written here: several signs before Enter are the code of another product. It is sold, and this one waits. */
  const typed = useRef('')
  function hearCode(event: KeyboardEvent) {
    const { key } = event
    if (key === 'Shift') return
    const code = typed.current
    typed.current = key.length === 1 ? code + key : ''
    // The first signs may have come before the question did.
    const { search } = pos()
    if (key !== 'Enter' || !code || (search + code).length < shortestCode) return
    // It would press what has the focus.
    event.preventDefault()
    handleProductScan(search + code, true, search)
  }

  return (
    <Modal title="Como vender" onClose={closeQuestion} onKeyDown={hearCode}>
      <p className="quiet">{textOf(product.name)}</p>
      <div className="menu">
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
