/*
 * Reads from a cloud account record which line of business a company has, and describes each
 * vertical's menu feature, paths and features. businessModuleOf looks through the nested
 * subscription and the record itself and lets moduleNamed turn each value into a known code. Such
 * a code can then go to businessVertical, which falls back to retail where the table has no entry.
 * The two lists differ: gas is a module without a vertical, restaurant a vertical without a
 * module.
 */
import { isRecord, type JsonRecord } from '../json'

/** The line of business that a company subscribed to; it decides which workspace its people see. */
export const businessModules = ['retail', 'autoparts', 'petshop', 'fashion', 'delivery', 'gas'] as const

export type BusinessModule = (typeof businessModules)[number]

/** The cloud's answers carry the subscription under one of three names. */
export function accountSub(record: unknown): JsonRecord {
  if (!isRecord(record)) return {}
  // The first of the three that is a record wins and nothing is merged: with an empty object in
  // account, a filled subscription is not looked at.
  return [record.account, record.subscription, record.status].find(isRecord) ?? {}
}

const aliases: Record<string, BusinessModule> = {
  moda: 'fashion',
  vestival: 'fashion',
  clothing: 'fashion',
  vestuario: 'fashion',
  vestuário: 'fashion',
  business_fashion: 'fashion',
  autopecas: 'autoparts',
  autopeças: 'autoparts',
  business_autoparts: 'autoparts',
  'pet shop': 'petshop',
  business_petshop: 'petshop',
  business_gas: 'gas',
  gas_depot: 'gas',
  deposito_gas: 'gas',
}

function moduleNamed(value: unknown): BusinessModule | undefined {
  const name = String(value ?? '')
    .trim()
    .toLowerCase()
  // Names are compared exactly after trimming and lower-casing, so " Autopeças " becomes
  // "autopeças" and gives autoparts. Object.hasOwn keeps inherited names such as "constructor"
  // from being taken for an alias.
  return businessModules.find(code => code === name) ?? (Object.hasOwn(aliases, name) ? aliases[name] : undefined)
}

/** The company's module by its account record; empty when the record names none that is known. */
export function businessModuleOf(record: unknown): BusinessModule | '' {
  const whole = isRecord(record) ? record : {}
  const sub = accountSub(whole)
  // The order is the precedence: module fields come before the vertical ones, and within each
  // group the subscription comes before the whole record. A value that moduleNamed doesn't know is
  // passed over, so "restaurant" in sub.businessModule still lets "moda" in whole.business_module
  // give fashion.
  const candidates = [
    sub.businessModule,
    sub.business_module,
    sub.selected_operation,
    whole.businessModule,
    whole.business_module,
    whole.selected_operation,
    sub.businessVertical,
    whole.businessVertical,
  ]
  for (const candidate of candidates) {
    const code = moduleNamed(candidate)
    if (code) return code
  }
  return ''
}

export type BusinessVertical = {
  code: string
  title: string
  /** The feature that opens this vertical's menu. */
  navFeature: string
  posPath: string
  workspacePath: string
  features: readonly string[]
  excludedCapabilities: readonly string[]
}

export const businessVerticalModules: readonly BusinessVertical[] = [
  {
    code: 'delivery',
    title: 'Delivery',
    navFeature: 'delivery_professional',
    posPath: '/pdv',
    workspacePath: '/catalogo-whatsapp',
    features: ['delivery_professional', 'vertical_delivery'],
    excludedCapabilities: [],
  },
  {
    code: 'retail',
    title: 'Varejo',
    navFeature: 'sell',
    posPath: '/pdv',
    workspacePath: '/',
    features: [],
    excludedCapabilities: [],
  },
  {
    code: 'restaurant',
    title: 'Restaurante',
    navFeature: 'restaurant_mode',
    posPath: '/pdv',
    workspacePath: '/comandas',
    features: [
      'restaurant_mode',
      'restaurant_tables',
      'restaurant_kitchen',
      'restaurant_dine_in',
      'restaurant_takeaway',
      'restaurant_checkout',
      'restaurant_minimize_tables',
      'vertical_restaurant',
    ],
    excludedCapabilities: [],
  },
  {
    code: 'autoparts',
    title: 'Autopeças',
    navFeature: 'autoparts_mode',
    posPath: '/pdv-autopecas',
    workspacePath: '/autopecas',
    features: [
      'autoparts_mode',
      'autoparts_catalog',
      'autoparts_fitment',
      'autoparts_reports',
      'autoparts_fipe_sync',
      'vertical_autoparts',
    ],
    excludedCapabilities: ['restaurant_tables', 'restaurant_kitchen'],
  },
  {
    code: 'petshop',
    title: 'Pet Shop',
    navFeature: 'petshop_mode',
    posPath: '/pdv-petshop',
    workspacePath: '/petshop',
    features: [
      'petshop_mode',
      'petshop_tutors',
      'petshop_pets',
      'petshop_agenda',
      'petshop_plans',
      'petshop_notifications',
      'petshop_documents',
      'petshop_veterinary',
      'vertical_petshop',
    ],
    excludedCapabilities: ['restaurant_tables', 'restaurant_kitchen', 'autoparts_fitment'],
  },
  {
    code: 'fashion',
    title: 'Vestival',
    navFeature: 'fashion_retail',
    posPath: '/pdv',
    workspacePath: '/produtos',
    features: [
      'fashion_retail',
      'fashion_variants',
      'fashion_collections',
      'fashion_reports',
      'fashion_xml_grid',
      'vertical_fashion',
    ],
    excludedCapabilities: [],
  },
]

/**
 * The table must keep its retail entry: the assertion would hide a failed find, and
 * businessVertical would then return undefined for unknown codes.
 */
const retail = businessVerticalModules.find(({ code }) => code === 'retail')!

export function businessVertical(code: string): BusinessVertical {
  return businessVerticalModules.find(vertical => vertical.code === code) ?? retail
}
