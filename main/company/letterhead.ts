/*
 * Gathers the heading of a workshop's papers from the settings; `nameless` is handed to the
 * store-name lookup, and the WhatsApp number goes before the plain phone.
 */
import { getSetting } from '../frame/settings'
import { companyWhatsappStoreName } from '../whatsapp/store-name'

export type Letterhead = { name: string; document: string; phone: string; address: string }

/** Who repaired it, as a workshop's papers say. */
export const letterhead = (nameless: string): Letterhead => ({
  name: companyWhatsappStoreName(nameless),
  document: getSetting('company_document'),
  phone: getSetting('company_whatsapp') || getSetting('company_phone'),
  address: getSetting('company_address'),
})
