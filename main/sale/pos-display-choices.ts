/*
 * Settles how the selling screen looks by merging two loose sets of preferences into one complete
 * set of valid values. Small helpers each handle one kind of value, a choice, a switch or a range,
 * and `normalizeHostManagedPosDisplay` applies them field by field.
 * `hostManagedPosDisplayPreferences` feeds it the stored company settings, or those of a new shop.
 */
import { type Fields, numberOf, positive, textOf } from '../../common/fields'
import { isRecord, parsed } from '../../common/json'
import { getSetting, type SettingKey } from '../frame/settings'

/** Where the company keeps how its selling screens look. */
export const companyDisplayKey = 'pos_display_preferences_v3'

/**
 * Takes the first candidate that is in the list. With several candidates an unknown one is passed
 * over: a register's grid of 9 and a company's 4 give 4.
 */
const oneOf =
  <T>(known: readonly T[], otherwise: T) =>
  (...values: unknown[]): T =>
    (values as T[]).find(value => known.includes(value)) ?? otherwise

/**
 * Only undefined and null count as unset; false, 0 and an empty text are answers and hide what
 * comes after them.
 */
const firstOf = (...values: unknown[]) => values.find(value => value !== undefined && value !== null)

/** Shown unless somebody switched it off. */
const shown = (...values: unknown[]) => {
  const value = firstOf(...values)
  return value === undefined || value === true || value === '1'
}
/**
 * A boolean true counts only as `own`, since its text is "true" and not "1".
 */
const wished = (own: unknown, company: unknown) => own === true || String(firstOf(own, company)) === '1'

/**
 * Zero means the usual value, not the least one. For the scale, 0 gives 1, 0.5 gives 0.7 and 2
 * gives 1.35.
 */
const within = (least: number, most: number, usual: number) => (value: unknown) =>
  Math.min(most, Math.max(least, numberOf(value) || usual))

const gridOf = oneOf([2, 3, 4, 5, 6], 3)
const rowsOf = oneOf([1, 2, 3, 4, 5, 6], 2)
const posLayoutModel = oneOf(['reference', 'counter', 'showcase'] as const, 'showcase')
const printModes = ['always', 'ask', 'never'] as const

/** Wishes that are older than the gallery start on it. */
const galleryModel521 = (model: unknown, version: unknown) =>
  numberOf(version) >= 521 ? posLayoutModel(model) : 'showcase'

export type HostManagedPosDisplay = ReturnType<typeof normalizeHostManagedPosDisplay>

/** How the selling screen looks: what a register wishes and, where it says nothing, what the company set. */
export function normalizeHostManagedPosDisplay(own: Fields = {}, company: Fields = {}) {
  // Picks before anything is checked, so an unknown value from the register leads to the default,
  // not to the company's value.
  const of = (field: string) => firstOf(own[field], company[field])
  const both = (field: string) => [own[field], company[field]] as const
  const asked = printModes.find(mode => mode === textOf(of('receiptPrintMode')).toLowerCase())
  const auto = firstOf(own.autoPrintReceipt, company.autoPrintReceipt)
  // A recognised mode outranks the older switch. Without one, a switch that is on means "always",
  // and off means "ask", not "never".
  const receiptPrintMode = asked ?? (auto === true || auto === '1' ? 'always' : 'ask')
  return {
    model: galleryModel521(of('model'), of('galleryDefaultVersion')),
    galleryDefaultVersion: 521,
    densityVersion: positive(of('densityVersion')),
    productImageSize: oneOf(['none', 'compact', 'normal', 'large'] as const, 'compact')(of('productImageSize')),
    productTextSize: oneOf(['normal', 'large'] as const, 'normal')(of('productTextSize')),
    productActionSize: oneOf(['compact', 'touch'] as const, 'compact')(of('productActionSize')),
    showProductCodes: shown(...both('showProductCodes')),
    grid: gridOf(...both('grid').map(numberOf)),
    rows: rowsOf(...both('rows').map(numberOf)),
    scale: within(0.7, 1.35, 1)(of('scale')),
    sort: oneOf(['all', 'best_sellers', 'custom'] as const, 'best_sellers')(of('sort')),
    askQuantity: wished(...both('askQuantity')),
    cartSide: oneOf(['left', 'right'] as const, 'right')(of('cartSide')),
    showCategories: wished(...both('showCategories')),
    receiptPrintMode,
    autoPrintReceipt: receiptPrintMode === 'always',
    workspaceMode: oneOf(['expanded', 'organized'] as const, 'organized')(of('workspaceMode')),
    productPreviewVisible: shown(...both('productPreviewVisible')),
    productPreviewSide: oneOf(['left', 'right'] as const, 'left')(of('productPreviewSide')),
    productPreviewWidth: within(150, 460, 230)(of('productPreviewWidth')),
    receiptDividerVisible: shown(...both('receiptDividerVisible')),
    receiptWidth: within(280, 720, 400)(of('receiptWidth')),
    updatedAt: positive(of('updatedAt')) || Date.now(),
  }
}

/**
 * Null for anything that isn't a record, which lets the caller fall back to `newShop` as a whole.
 */
export function storedPosDisplay(key: SettingKey): Fields | null {
  const preferences = parsed(getSetting(key))
  return isRecord(preferences) ? preferences : null
}

/** A shop that never chose anything sees its goods by category, fifteen at a time. */
const newShop: Fields = { galleryDefaultVersion: 521, grid: 5, rows: 3, showCategories: true }

/**
 * The company's settings go in as `own`, where `wished` accepts the boolean in `newShop`. A stored
 * record without a grid gets 3, not the 5 of a new shop.
 */
export const hostManagedPosDisplayPreferences = (): HostManagedPosDisplay =>
  normalizeHostManagedPosDisplay(storedPosDisplay(companyDisplayKey) ?? newShop)
