/*
 * Holds the built-in looks for a new store and picks among them by the kind of shop.
 * `localStorefrontTemplates` gives a list of one, and `isTemplateList` tells whether a value of
 * unknown origin can be used as such a list.
 */
import { type Fields, textOf } from '../../common/fields'

export type StorefrontVertical = 'delivery' | 'retail'

/** A look that a new store can begin with. */
export type StoreTemplate = {
  readonly [field: string]: unknown
  templateKey: string
  name: string
  vertical: StorefrontVertical
  moduleCode: string
  /** The cloud's demo store that it copies. */
  parentRoute: string
  version: string
  description: string
  isDefault: boolean
  /** What the shop may change of it. */
  editableFields: string[]
}

/**
 * `fashion` cuts this list by position: `trade_name` has to stay first and `footer_text` last, or
 * its own list gets doubles or gaps.
 */
const editableFields = [
  'trade_name',
  'logo_url',
  'cover_url',
  'whatsapp',
  'primary_color',
  'secondary_color',
  'accent_color',
  'header_bg_color',
  'header_text_color',
  'footer_bg_color',
  'footer_text_color',
  'hero_title',
  'hero_subtitle',
  'footer_text',
]

const delivery: StoreTemplate = {
  templateKey: 'delivery-demo-parent-v1',
  name: 'Delivery Online — modelo da demo',
  vertical: 'delivery',
  moduleCode: 'online_delivery',
  parentRoute: 'demodelivery',
  version: '1.0.0',
  description: 'Cardápio por categorias, sacola AJAX, retirada e entrega. Cada empresa recebe uma cópia independente.',
  isDefault: true,
  editableFields,
}

const retail: StoreTemplate = {
  templateKey: 'retail-demo-parent-v1',
  name: 'Loja Online — modelo da demo',
  vertical: 'retail',
  moduleCode: 'online_retail',
  parentRoute: 'demoloja',
  version: '1.0.0',
  description: 'Catálogo organizado, compra rápida, retirada e pagamentos. Cada empresa recebe uma cópia independente.',
  isDefault: true,
  editableFields,
}

/**
 * Takes from `retail` what it doesn't set itself, so `moduleCode` stays 'online_retail' and
 * `isDefault` stays true. Its fields are the 12 middle ones of the shared 14 plus four named here,
 * 16 in all.
 */
const fashion: StoreTemplate = {
  ...retail,
  templateKey: 'retail-fashion-v1',
  name: 'Vestival — Boutique Editorial',
  parentRoute: '',
  version: '2.0.0',
  description: 'Vitrine premium com coleções, grade de tamanhos e cores e compra rápida pelo catálogo ou WhatsApp.',
  editableFields: ['trade_name', 'description', ...editableFields.slice(1, -1), 'hero_button_label', 'footer_text'],
}

/** What is offered while the cloud's own list is missing. */
export function localStorefrontTemplates(vertical: StorefrontVertical, moduleCode: string): StoreTemplate[] {
  // For delivery the module doesn't matter. Otherwise only the argument 'fashion' gives the
  // boutique, and any other module gets `retail`.
  if (vertical === 'delivery') return [delivery]
  return [moduleCode === 'fashion' ? fashion : retail]
}

/**
 * The length is checked because `every` is true for an empty list. Of each entry only
 * `templateKey` is looked at, so the type promises more about the other fields than was checked.
 */
export const isTemplateList = (value: unknown): value is StoreTemplate[] =>
  Array.isArray(value) && value.length > 0 && value.every((entry: Fields | null) => textOf(entry?.templateKey))
