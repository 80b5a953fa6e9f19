import { type Fields, textOf } from '../../common/fields'

const modes = [
  'delivery_only',
  'delivery_tables',
  'delivery_kitchen',
  'delivery_tables_kitchen',
  'retail_shipping',
] as const
type Mode = (typeof modes)[number]

/** How the shop serves its orders: with tables, with a kitchen, or by post. */
export type OperationProfile = Fields & {
  mode: Mode
  businessVertical: 'retail' | 'delivery'
  tablesEnabled: boolean
  kitchenEnabled: boolean
}

/** On until somebody switches it off. */
const switches = [
  'reviewsEnabled',
  'outsideRadiusWhatsappEnabled',
  'notificationSoundEnabled',
  'preparationFlowEnabled',
  'ordersByWhatsappEnabled',
]
const texts = ['outsideRadiusTitle', 'outsideRadiusMessage', 'outsideRadiusWhatsappMessage']

/** A profile as the cloud or a form has it, its flags and its mode agreeing; where they differ, the flags count. */
export function normalizeOperationProfile(profile: Fields): OperationProfile {
  const named = [profile.mode, profile.operationMode, profile.operation_mode].map(textOf).find(Boolean)
  const asked = modes.find(mode => mode === named) ?? 'delivery_only'
  const retail = asked === 'retail_shipping'
  const tables = !retail && Boolean(profile.tablesEnabled ?? profile.tables_enabled ?? asked.includes('tables'))
  const kitchen = !retail && Boolean(profile.kitchenEnabled ?? profile.kitchen_enabled ?? asked.includes('kitchen'))
  const mode = retail ? asked : modeOf(tables, kitchen)
  return {
    ...profile,
    ...{ mode, operationMode: mode, operation_mode: mode },
    businessVertical: retail ? 'retail' : 'delivery',
    ...{ tablesEnabled: tables, tables_enabled: tables, kitchenEnabled: kitchen, kitchen_enabled: kitchen },
    ...Object.fromEntries(switches.map(name => [name, profile[name] !== false])),
    ...Object.fromEntries(texts.map(name => [name, textOf(profile[name])])),
  }
}

function modeOf(tables: boolean, kitchen: boolean): Mode {
  if (tables) return kitchen ? 'delivery_tables_kitchen' : 'delivery_tables'
  return kitchen ? 'delivery_kitchen' : 'delivery_only'
}
