import { businessProfileKey } from '../../../common/company/business-profiles'
import { documentOf } from '../../../common/documents'
import type { JsonRecord } from '../../../common/json'
import { digitsOf } from '../../../common/text'
import type { SettingKey, SettingsMap } from '../../frame/settings'
import { answerText } from '../../server/answer'

/*
 * The company's record: what each of its fields is called here, among the settings, and what in the cloud. The name of
 * the brand on the screens (tenant_trade_name) is not in it: the cloud knows the company's trade name alone.
 */

type Field = {
  /** It is sent under all of these names and read from the first that holds something. */
  cloud: readonly string[]
  toCloud?(value: string): unknown
  /** What the cloud's word makes of the stored value: it may say less than the shop itself has said. */
  fromCloud?(told: string, stored: string): string
}

type Fields = { [Setting in SettingKey]?: Field }

/** Both sides may change these. */
const shared = {
  company_name: { cloud: ['tradeName', 'companyName'] },
  company_legal_name: { cloud: ['legalName'] },
  company_contact_name: { cloud: ['contactName'] },
  company_document: { cloud: ['document'], toCloud: documentOf },
  company_ie: { cloud: ['stateRegistration'] },
  company_phone: { cloud: ['phone', 'whatsapp', 'companyPhone', 'contactPhone'], toCloud: digitsOf },
  company_email: { cloud: ['email'] },
  company_address: { cloud: ['address'] },
  company_number: { cloud: ['number'] },
  company_complement: { cloud: ['complement'] },
  company_neighborhood: { cloud: ['neighborhood'] },
  company_city: { cloud: ['city'] },
  company_state: { cloud: ['state'] },
  company_zip: { cloud: ['zipCode'] },
  company_latitude: { cloud: ['latitude'], toCloud: coordinate },
  company_longitude: { cloud: ['longitude'], toCloud: coordinate },
  business_segment: { cloud: ['businessSegment'], fromCloud: closerSegment },
  tenant_primary_color: { cloud: ['primaryColor'] },
  tenant_secondary_color: { cloud: ['secondaryColor'] },
  tenant_receipt_message: { cloud: ['receiptMessage'] },
  tenant_logo_url: { cloud: ['logoUrl'] },
} satisfies Fields

/** The cloud alone decides these. */
const given = {
  company_code: { cloud: ['companyCode', 'company_code'] },
  cloud_brand_name: { cloud: ['tradeName', 'name'] },
  cloud_brand_tagline: { cloud: ['tagline'] },
  cloud_site_url: { cloud: ['siteUrl'] },
  tenant_favicon_url: { cloud: ['faviconUrl'] },
} satisfies Fields

export const isCompanyField = (setting: string): setting is keyof typeof shared => Object.hasOwn(shared, setting)

function coordinate(value: string): string | null {
  return value.trim() || null
}

/** "retail" and "delivery" name a kind of shop; a grocery or a pizzeria has said more than that. */
function closerSegment(told: string, stored: string): string {
  const onlyKind = told === 'retail' || told === 'delivery'
  return onlyKind && stored && businessProfileKey(stored) === told ? stored : told
}

/** The given settings as the cloud takes them. */
export function asCloudRecord(settings: SettingsMap): JsonRecord {
  const record: JsonRecord = {}
  for (const [setting, value] of Object.entries(settings)) {
    if (!isCompanyField(setting)) continue
    const { cloud, toCloud = text => text.trim() }: Field = shared[setting]
    for (const name of cloud) record[name] = toCloud(value ?? '')
  }
  return record
}

export type Told = {
  setting: SettingKey
  value: string
  /** Whether another record for the cloud, such as one that waits to be sent, names the same field. */
  isIn(record: JsonRecord): boolean
  /** What is to be stored in place of what is. */
  over(stored: string): string
}

/**
 * What a record of the cloud says of the company, by settings. What it leaves out or empty says nothing: it may never
 * have been told.
 */
export function toldBy(record: JsonRecord): Told[] {
  return Object.entries<Field>({ ...given, ...shared }).flatMap(
    ([setting, { cloud, fromCloud = (told: string) => told }]) => {
      const value = cloud.map(name => answerText(record[name])).find(text => text.trim())
      if (!value) return []
      const isIn = (other: JsonRecord) => isCompanyField(setting) && Object.hasOwn(other, cloud[0]!)
      return [{ setting: setting as SettingKey, value, isIn, over: stored => fromCloud(value, stored) }]
    },
  )
}
