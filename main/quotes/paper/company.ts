/*
 * Gathers the shop's details for the head of proposals and for messages, from single settings and
 * from the branding. They are put together anew on each call.
 */
import { textOf } from '../../../common/fields'
import { brandingSettings } from '../../company/branding'
import { getSetting } from '../../frame/settings'
import { joined } from './texts'

/** Who offers: what stands at the head of every proposal. */
export function quoteCompany() {
  const { tradeName, whatsapp, logoUrl, website, siteUrl, primaryColor, secondaryColor, receiptMessage } =
    brandingSettings()
  // A blank company_name or company_phone falls back to the branding's trade name or WhatsApp
  // number. The address is joined in two levels: commas within the street part, a slash between
  // city and state, and dots between the parts.
  return {
    name: textOf(getSetting('company_name')) || tradeName,
    legalName: textOf(getSetting('company_legal_name')),
    document: textOf(getSetting('company_document')),
    ie: textOf(getSetting('company_ie')),
    phone: textOf(getSetting('company_phone')) || whatsapp,
    email: textOf(getSetting('company_email')),
    address: joined(
      ' • ',
      joined(', ', getSetting('company_address'), getSetting('company_number'), getSetting('company_neighborhood')),
      joined(' / ', getSetting('company_city'), getSetting('company_state')),
      getSetting('company_zip'),
    ),
    logoUrl,
    website: website || siteUrl,
    primaryColor,
    secondaryColor,
    receiptMessage,
  }
}

export type QuoteCompany = ReturnType<typeof quoteCompany>
