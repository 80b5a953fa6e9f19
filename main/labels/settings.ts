/*
 * Gathers what the label screen needs to open, and saves the place where the next sheet begins.
 * The settings join stored values, the models, the presets and the printers of this computer.
 * Finding the printers is the one step that waits, so the company is checked after it and its
 * settings are read only then.
 */
import {
  type LabelConfig,
  type LabelPreset,
  type LabelPrinter,
  type LabelProfile,
  type LabelRequest,
  type SheetPlaces,
  sheetOf,
} from '../../common/printing/labels'
import { allowedValue } from '../../common/settings/values'
import { messageOf } from '../frame/failure'
import { getSetting } from '../frame/settings'
import { state } from '../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../frame/tenant-context'
import { listWindowsPrinters } from '../printing/windows/printers'
import { keepLabels, readLabelLook, readSheetPlaces } from './current'
import { labelModels } from './models'
import { checkedLabels, forThisCompany } from './prepare'
import { labelPresets } from './presets'

type LabelSettings = {
  config: Partial<LabelConfig>
  places: SheetPlaces
  profiles: LabelProfile[]
  presets: readonly LabelPreset[]
  companyName: string
  lookupError: string
  printers: LabelPrinter[]
}

export async function labelSettings(): Promise<LabelSettings> {
  const company = tenantRequestContext()
  let lookupError = ''
  // A failed search leaves the list empty and its message in lookupError, so that the screen opens
  // all the same.
  const listed = state.mainWindow
    ? await listWindowsPrinters(state.mainWindow).catch(error => {
        lookupError = messageOf(error)
        return []
      })
    : []
  assertTenantRequestContext(company)
  const measure = (key: 'label_width_mm' | 'label_height_mm') => Number(allowedValue(key, getSetting(key)))
  const look = readLabelLook()
  const places = readSheetPlaces()
  // The order decides: the remembered look replaces the general measures, the printer and silent
  // where it has them, and startPosition comes last, from the place noted for that kind of sheet.
  return {
    config: {
      widthMm: measure('label_width_mm'),
      heightMm: measure('label_height_mm'),
      printerName: getSetting('label_printer_name') || getSetting('printer_name'),
      silent: false,
      ...look,
      startPosition: places[sheetOf(look)],
    },
    places,
    profiles: labelModels(),
    presets: labelPresets,
    companyName: getSetting('company_name'),
    lookupError,
    printers: listed.map(({ name, displayName, isDefault }) => ({
      name,
      displayName: displayName || name,
      isDefault: isDefault === true,
    })),
  }
}

/** Notes from where on the sheet in the printer is free. */
export async function saveLabelPosition(request: LabelRequest): Promise<{ ok: true; nextPosition: number }> {
  // The labels pass the same check as for printing, so a place is not saved for a request that
  // could not be printed.
  const { config, layout } = await forThisCompany(checkedLabels(request))
  keepLabels(config, layout)
  return { ok: true, nextPosition: layout.startPosition }
}
