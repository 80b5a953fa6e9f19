import { storedRecord } from '../../common/json'
import {
  type LabelConfig,
  type LabelLayout,
  type LabelLook,
  type LabelRequest,
  type SheetPlaces,
  sheetOf,
} from '../../common/printing/labels'
import { getSetting, setSettings } from '../frame/settings'
import { savedConfig } from './layout'

const stored = () => storedRecord<LabelConfig>(getSetting('label_layout_v368'))

/** How this computer last printed. */
export function readLabelLook(): Partial<LabelLook> {
  const { startPosition: _, ...look } = stored()
  return look
}

/** From where on its sheets are free. */
export function readSheetPlaces(): SheetPlaces {
  const kept = getSetting('label_sheet_places')
  if (kept) return storedRecord<SheetPlaces>(kept)
  // Until lately there was one place, beside the look of the labels.
  const { startPosition, ...look } = stored()
  return startPosition && look.mode === 'sheet' ? { [sheetOf(look)]: startPosition } : {}
}

/** Keeps how labels look, and from where on this sheet is free. Another one in the drawer is as used up as before. */
export function keepLabels(config: LabelRequest, layout: LabelLayout, startPosition = layout.startPosition): void {
  const places = { ...readSheetPlaces(), ...(layout.mode === 'sheet' && { [sheetOf(layout)]: startPosition }) }
  setSettings({
    label_sheet_places: JSON.stringify(places),
    label_layout_v368: JSON.stringify(savedConfig(config)),
  })
}
