/*
 * Derives from an account record which line of business the shop is in, and from that its menu
 * features, selling path and labels. The business module and the names switched on under
 * 'features' and 'modules' are gathered first, and verticalOf weighs them into one plain object.
 * featureAvailable then answers for a single menu key from that object, without looking at the
 * account again.
 */
import { accountSub, businessModuleOf, businessVerticalModules } from '../../../common/company/business-module'
import { isRecord } from '../../../common/json'

export type FrontMode = 'retail' | 'fashion' | 'petshop' | 'autoparts' | 'restaurant'

/** What the company's line of business changes in menu, paths and names. */
export type Vertical = {
  gas: boolean
  autoparts: boolean
  petshop: boolean
  restaurant: boolean
  tables: boolean
  /** The company has tables, and leaves them alone for a while. */
  tablesResting: boolean
  frontMode: FrontMode
  frontLabel: string
  posPath: '/pdv' | '/pdv-autopecas' | '/pdv-petshop'
}

/**
 * A record is on unless a flag is exactly false, so {} counts as on. Other values go by
 * truthiness, except that the text '0' is off.
 */
const isOn = (value: unknown): boolean =>
  isRecord(value) ? value.enabled !== false && value.active !== false : !!value && value !== '0'

/** Names that a record switches on, whether it holds them as a list or as keys. */
function namesIn(value: unknown): string[] {
  // ['a', { code: 'b', enabled: false }] gives ['a'], and { a: true, b: '0' } gives ['a'] as well.
  if (Array.isArray(value))
    return value.flatMap(entry =>
      isRecord(entry) ? (isOn(entry) ? [String(entry.code ?? entry.key ?? '')] : []) : [String(entry)],
    )
  return isRecord(value) ? Object.keys(value).filter(key => isOn(value[key])) : []
}

/**
 * A union of both records: a name switched on in one stays on even if the other switches it off.
 */
const listed = (account: unknown, field: string): Set<string> =>
  new Set([account, accountSub(account)].flatMap(record => namesIn(isRecord(record) ? record[field] : null)))

const featuresOf = (code: string): readonly string[] =>
  businessVerticalModules.find(vertical => vertical.code === code)?.features ?? []

const restaurantFeatures = featuresOf('restaurant')
const autopartsFeatures = featuresOf('autoparts')
const petshopFeatures = featuresOf('petshop')

const names = {
  petshop: 'Frente de caixa Pet Shop',
  autoparts: 'Frente de caixa Autopeças',
  restaurant: 'Caixa do restaurante',
  fashion: 'Frente de caixa',
  retail: 'Frente de caixa',
} satisfies Record<FrontMode, string>

export function verticalOf(account: unknown, tablesEnabled = true): Vertical {
  const module = businessModuleOf(account)
  const features = listed(account, 'features')
  const has = (...codes: readonly string[]) => codes.some(code => features.has(code))

  const restaurant = has(...restaurantFeatures) || listed(account, 'modules').has('pdv_restaurant')
  // Features decide only when no module is named; a named module of another kind overrules them.
  const autoparts = module === 'autoparts' || (module === '' && has(...autopartsFeatures))
  const petshop = module === 'petshop'
  // A kitchen without tables or restaurant mode has no tables to offer, though the shop may still
  // count as a restaurant.
  const kitchenAlone = has('restaurant_kitchen') && !has('restaurant_tables', 'restaurant_mode')
  const hasTables = restaurant && !kitchenAlone

  // The order settles overlaps: a pet shop with restaurant features gets the 'petshop' front,
  // while its restaurant flag stays true.
  let frontMode: FrontMode = 'retail'
  if (module === 'fashion') frontMode = 'fashion'
  else if (petshop) frontMode = 'petshop'
  else if (autoparts) frontMode = 'autoparts'
  else if (restaurant) frontMode = 'restaurant'

  return {
    gas: module === 'gas',
    autoparts,
    petshop,
    restaurant,
    tables: hasTables && tablesEnabled,
    tablesResting: hasTables && !tablesEnabled,
    frontMode,
    frontLabel: names[frontMode],
    posPath: petshop ? '/pdv-petshop' : autoparts ? '/pdv-autopecas' : '/pdv',
  }
}

/** A menu row of one line of business is there only in that line. Everything else is there for everybody. */
export function featureAvailable(key: string, vertical: Vertical): boolean {
  if (restaurantFeatures.includes(key)) return vertical.restaurant
  if (autopartsFeatures.includes(key)) return vertical.autoparts
  if (petshopFeatures.includes(key)) return vertical.petshop
  return true
}
