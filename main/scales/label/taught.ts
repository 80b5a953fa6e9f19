import { textOf } from '../../../common/fields'
import { storedRecord } from '../../../common/json'
import type { ScaleLabelMode, ScaleLabelProfile } from '../../../common/selling/scale-label'
import { statement } from '../../database/statements'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { type LabelCandidate, labelMode } from './candidate'
import { scaleHasValidCheckDigit, scaleNormalizedCode } from './codes'
import { scaleParseByProfile } from './layouts'
import { type LabelProduct, productsOnLabel, scaleProductMatchesCode } from './products'

/** How a shop's labels are laid out: behind the prefix comes the PLU, and behind the PLU the figure. */
export type TaughtLayout = ScaleLabelProfile & { prefix: string; productDigits: number; valueDigits: number }

/** From 2 on somebody has compared the sample with what it was read as. */
export const isConfirmed = ({ learnedVersion }: ScaleLabelProfile): boolean => Number(learnedVersion) >= 2

/** What was learned of labels, each layout once. A removed product's sample counts as long as there is no other. */
function samples(): ScaleLabelProfile[] {
  if (!state.databaseOpen) return []
  const rows = statement<{ scale_label_profile: string; removed: number }>(
    state.db,
    `SELECT scale_label_profile, COALESCE(deleted_at, '') <> '' AS removed FROM products WHERE scale_label_profile <> ''`,
  ).all()
  const kept = rows.filter(({ removed }) => !removed)
  return (kept.length ? kept : rows)
    .map(row => storedRecord<ScaleLabelProfile>(row.scale_label_profile) as ScaleLabelProfile)
    .filter(isConfirmed)
}

/** A zero behind the prefix's first digit may as well begin the PLU, and that of another product may begin higher. */
function layoutOf(profile: ScaleLabelProfile): TaughtLayout {
  const written = textOf(profile.prefix)
  const prefix = written.replace(/(?<=.)0+$/, '')
  const productDigits = Number(profile.productDigits) + written.length - prefix.length
  const valueDigits = Number(profile.valueDigits)
  return { ...profile, prefix, prefixLength: prefix.length, productDigits, valueDigits }
}

/** Without a PLU the program used to guess, and took the first zero of the figure for the PLU's last one. */
const knowsPlu = ({ pluKnown, valueDigits, prefixLength = 0, productDigits = 0, sample }: ScaleLabelProfile): boolean =>
  pluKnown === true || valueDigits !== 5 || textOf(sample)[prefixLength + productDigits - 1] !== '0'

function fits(digits: string, { length, prefix, productDigits, valueDigits, checkDigit }: TaughtLayout): boolean {
  const checked = checkDigit !== false
  return (
    Number(length) === digits.length &&
    digits.startsWith(prefix) &&
    prefix.length + productDigits + valueDigits === digits.length - Number(checked) &&
    (!checked || scaleHasValidCheckDigit(digits))
  )
}

/**
 * What the shop's samples say of a label like this one. They hold for every product that says nothing else: a shop has
 * one layout, seldom two. `content` is what the figures are, where all samples agree.
 */
export function taughtFor(digits: string): { layouts: TaughtLayout[]; content?: ScaleLabelMode } {
  const alike = samples()
    .map(layoutOf)
    .filter(layout => fits(digits, layout))
  const contents = new Set(alike.map(({ valueType }) => labelMode(valueType)))
  const [content] = contents.size === 1 ? contents : []
  const longest = Math.max(...alike.map(({ prefix }) => prefix.length))
  const different = new Map(
    alike
      .filter(layout => knowsPlu(layout) && layout.prefix.length === longest)
      .map(layout => [[layout.valueDigits, layout.valueType, layout.valueDecimals].join(), layout]),
  )
  return { layouts: [...different.values()], content: chosenContent() ?? content ?? undefined }
}

/** What labels of this shop say: both, if its samples differ, and nothing before the first one. */
export const taughtContents = (): ScaleLabelMode[] => [
  ...new Set(samples().flatMap(({ valueType }) => labelMode(valueType) ?? [])),
]

/** "weight" stood there before anybody chose anything. */
function chosenContent(): ScaleLabelMode | null {
  const stored = getSetting('scale_value_type')
  return stored === 'only_weight' ? 'weight' : stored === 'price' ? 'price' : null
}

export const pluIn = (digits: string, { prefix, productDigits }: TaughtLayout): string =>
  digits.slice(prefix.length, prefix.length + productDigits)

export function readAsTaught(digits: string, layout: TaughtLayout, product: LabelProduct): LabelCandidate | null {
  const mode = labelMode(product.scale_label_value_type) ?? chosenContent() ?? labelMode(layout.valueType) ?? 'price'
  const usual = mode === 'weight' ? 3 : 2
  const valueDecimals = (mode === layout.valueType && layout.valueDecimals) || usual
  return scaleParseByProfile(digits, { ...layout, valueType: mode, valueDecimals, sample: digits }, product)
}

/** A label of the shop's own whose product is missing is never sold as another one. */
export function refuseUnknownPlu(digits: string): void {
  const codes = taughtFor(digits).layouts.map(layout => pluIn(digits, layout))
  if (!codes.length) return
  const products = productsOnLabel(digits)
  if (codes.some(code => products.some(product => scaleProductMatchesCode(product, code))))
    throw new Error('Peso ou valor da etiqueta da balança é inválido.')
  throw new Error(`PLU ${scaleNormalizedCode(codes[0])} não está cadastrado. Abra o produto e informe o PLU.`)
}
