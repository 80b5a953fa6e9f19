/*
 * Reads and saves how the kitchen's tickets are printed. The settings are stored as strings:
 * kitchenSettings turns them into flags, widths and a number, and saveKitchenPrinters turns a form
 * back into strings, stores what differs and answers with the config read afresh. When rules that
 * the Host manages have changed, it also announces them and schedules a sync.
 */
import { isHostMasterSettingKey } from '../../common/settings/table'
import { allowedValue } from '../../common/settings/values'
import { scheduleOperationalSync } from '../changes/schedule'
import { deviceRoleState } from '../computer/role'
import { getSetting, type SettingKey, setSettings } from '../frame/settings'
import { state } from '../frame/state'
import { listWindowsPrinters } from '../printing/windows/printers'
import { emitHostManagedSettingsChanged } from '../settings/host-settings'
import type { RollWidth } from './ticket'

export type KitchenSettings = ReturnType<typeof kitchenSettings>

/** Where the kitchen's tickets go, and what is printed without being asked for. */
export function kitchenSettings() {
  // Automatic printing is on unless '0' is stored, prices are off unless '1' is.
  return {
    printer1: getSetting('kitchen_printer_1'),
    printer2: getSetting('kitchen_printer_2'),
    printer1Width: getSetting('kitchen_printer_1_width') as RollWidth,
    printer2Width: getSetting('kitchen_printer_2_width') as RollWidth,
    autoPrintLocal: getSetting('kitchen_auto_print_local') !== '0',
    autoPrintOnline: getSetting('kitchen_auto_print_online') !== '0',
    copies: Number(allowedValue('kitchen_print_copies', getSetting('kitchen_print_copies'))),
    showPrices: getSetting('kitchen_show_prices') === '1',
  }
}

export async function kitchenPrinterConfig() {
  // Without a main window there is nothing to ask for printers; the list is empty and the settings
  // still arrive.
  const printers = state.mainWindow ? await listWindowsPrinters(state.mainWindow) : []
  return {
    ...kitchenSettings(),
    printers: printers.map(({ name, displayName, isDefault, status }) => ({
      name,
      displayName: displayName || name,
      isDefault,
      status,
    })),
  }
}

export async function saveKitchenPrinters(config: Partial<KitchenSettings> = {}) {
  const flag = (on: boolean) => (on ? '1' : '0')
  // A field left out is not kept but falls back: no printer, 80 mm for the first, 58 mm for the
  // second, both automatic prints on. Pass the whole config.
  const wanted: { [Key in SettingKey]?: string } = {
    kitchen_printer_1: String(config.printer1 ?? ''),
    kitchen_printer_2: String(config.printer2 ?? ''),
    kitchen_printer_1_width: config.printer1Width === '58' ? '58' : '80',
    kitchen_printer_2_width: config.printer2Width === '80' ? '80' : '58',
    kitchen_print_copies: allowedValue('kitchen_print_copies', String(config.copies ?? '')),
    kitchen_auto_print_local: flag(config.autoPrintLocal !== false),
    kitchen_auto_print_online: flag(config.autoPrintOnline !== false),
    kitchen_show_prices: flag(!!config.showPrices),
  }
  // What is printed at all is the company's rule: on its other registers it comes from the Host.
  const isTerminal = deviceRoleState().role === 'terminal'
  // On a terminal the Host's keys drop out here, so they are neither stored nor announced below.
  const changed = Object.entries(wanted).filter(
    ([key, value]) => value !== getSetting(key as SettingKey) && !(isTerminal && isHostMasterSettingKey(key)),
  )
  // One transaction: the changed settings are stored together or not at all.
  state.db.transaction(() => setSettings(Object.fromEntries(changed))).immediate()

  const rules = changed.map(([key]) => key).filter(isHostMasterSettingKey)
  if (rules.length) {
    emitHostManagedSettingsChanged(rules, 'kitchen-printers-save')
    scheduleOperationalSync('host-settings-changed')
  }
  return kitchenPrinterConfig()
}
