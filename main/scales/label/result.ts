/*
 * Flattens a reading into the plain fields that callers pass on, next to the cleaned input code;
 * the product is left for the caller to add.
 */
import type { ScaleLabelFormat } from '../../../common/selling/scale-label'
import { sha256 } from '../../frame/sha256'
import type { LabelReading } from './analyze'
import { cleanScaleLabelInput } from './codes'

/** A reading as the screens get it, all but its product. */
export function scaleLabelResult(reading: LabelReading, code: unknown): ScaleLabelFormat {
  const { quantity, embeddedTotal, embeddedWeight, productCode, rawValue, mode, profile } = reading
  const { normalizedBarcode, reconstructedPrefix } = reading
  const barcode = cleanScaleLabelInput(code)
  // Time and a random number go into lineId, so reading the same label twice gives two different
  // ids.
  return {
    ...{ matched: true, quantity, embeddedTotal, embeddedWeight, productCode, suggestedScaleCode: productCode },
    ...{ rawValue, mode, profile, barcode, normalizedBarcode, reconstructedPrefix },
    lineId: sha256(`${barcode}|${Date.now()}|${Math.random()}`).slice(0, 20),
  }
}
