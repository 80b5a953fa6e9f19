import { textOf } from '../../../common/fields'
import { soundAmount } from '../../../common/money'
import { entersLoose } from '../../../common/purchasing/counted-goods'
import { type EnteredLine, enteredLine } from '../../../common/purchasing/entered-line'
import type { IncomingInvoiceItem } from '../../../common/purchasing/invoice'
import { codeIdentity, ownersOf } from '../../catalog/codes/identity'
import { partsOfKits } from '../../catalog/kits'
import type { ProductRow } from '../../catalog/product-rows'
import { state } from '../../frame/state'
import type { IncomingProductMatch } from '../matching/product'
import { type Destination, descriptionOf } from './destination'
import type { Entry } from './entry'
import { type GridPlace, gridPlaceOf } from './grid'
import type { SelectedLine } from './selection'

/** A line with everything that was decided and worked out about it. */
export type Line = SelectedLine &
  EnteredLine & {
    match: IncomingProductMatch
    description: string
    grid: GridPlace | null
    movesStock: boolean
    takesFiscalData: boolean
    /** Its barcode, where that is to become the product's or that of its closed package. */
    newBarcode: string
    newPackageBarcode: string
  }

export function lineFor(selected: SelectedLine, { product, variant, match }: Destination, entry: Entry): Line {
  const { item, asked } = selected
  const entered = enteredLine(item, asked, product)
  const { quantity, unitValue, salePrice } = entered
  for (const figure of [quantity, unitValue, quantity * unitValue, salePrice]) soundAmount(figure)
  const description = descriptionOf(selected)
  const grid = gridPlaceOf(asked, description)
  const takesFiscalData = entry.updateFiscalData && asked.updateFiscalData !== false
  const isFree = takesFiscalData && !match.identityMatched && !variant && !grid
  const line = {
    ...selected,
    ...entered,
    match,
    description,
    grid,
    movesStock: entry.updateStock && asked.updateStock !== false && quantity > 0,
    takesFiscalData,
    ...newCodes(isFree ? match.barcode : '', item, entered, product),
  }
  assertFits(line, product)
  return line
}

/**
 * Scanned at the till, the code of a closed box must not sell a single bottle, nor take the bottle's own code away. An
 * invoice names both where they differ: the goods as they are delivered, and as they are taxed.
 */
function newCodes(barcode: string, item: IncomingInvoiceItem, entered: EnteredLine, product: ProductRow | null) {
  const { packageDecision } = entered
  const taxed = item.taxableGtin !== barcode ? item.taxableGtin : ''
  const isOther = taxed !== '' && barcode === item.commercialGtin
  if (packageDecision === 'not_applicable' || !entersLoose(packageDecision, product)) {
    const keepsOwn = isOther && codeIdentity(product?.barcode) === codeIdentity(taxed)
    return { newBarcode: keepsOwn ? '' : barcode, newPackageBarcode: '' }
  }
  // Of fourteen digits, the first says that several of something are packed together.
  const isPackage = /^[1-9]\d{13}$/.test(barcode) || isOther
  const loose = isPackage ? taxed : barcode
  const isTaken = Boolean(product?.barcode) || ownersOf(codeIdentity(loose)).length > 0
  return { newBarcode: isTaken ? '' : loose, newPackageBarcode: isPackage ? barcode : '' }
}

const measured = { weight: 'peso', meter: 'metro' }
const otherKinds: Record<string, string> = { service: 'serviço', kit: 'kit' }

/** Refuses goods for a product that cannot have them. */
function assertFits({ inferredProductType, movesStock }: Line, product: ProductRow | null): void {
  if (!product) return
  const kind = otherKinds[textOf(product.product_type).toLowerCase()]
  if (inferredProductType && kind)
    throw new Error(
      `“${product.name}” está cadastrado como ${kind}. Escolha ou crie um produto simples antes de vinculá-lo como venda por ${measured[inferredProductType]}.`,
    )
  const isCombo = (product.recipe_enabled === 1 && !inferredProductType) || partsOfKits(state.db, [product.id]).size > 0
  if (movesStock && (isCombo || kind === otherKinds.service))
    throw new Error(`${product.name}: confira o produto de estoque antes de lançar esta entrada.`)
}
