import type { NoScaleLabel, ScaleLabelMatch } from '../../../common/selling/scale-label'
import { decorateProductRow } from '../../catalog/decorate'
import { productById } from '../../catalog/product-rows'
import { analyzeScaleLabel } from './analyze'
import { cleanScaleLabelInput } from './codes'
import { isRegisteredCode } from './products'
import { scaleLabelResult } from './result'

/** What the till asks of every code that no product has, and of every name that is typed: it must cost next to nothing. */
export function parseScaleBarcode({ barcode }: { barcode?: string }): ScaleLabelMatch | NoScaleLabel {
  const code = cleanScaleLabelInput(barcode)
  if (code && isRegisteredCode(code)) return { matched: false, registeredProduct: true }
  const reading = analyzeScaleLabel(barcode)
  const product = reading && productById(reading.product.id!)
  if (!product) return { matched: false }
  return { ...scaleLabelResult(reading, barcode), product: decorateProductRow(product) }
}
