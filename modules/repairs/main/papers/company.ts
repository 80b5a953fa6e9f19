import { getSetting } from '../../../../main/frame/settings'
import { companyWhatsappStoreName } from '../../../../main/whatsapp/store-name'

export type Company = { name: string; document: string; phone: string; address: string }

/** Who repaired it, as its papers say. */
export const companyProfile = (): Company => ({
  name: companyWhatsappStoreName('Minha assistência'),
  document: getSetting('company_document'),
  phone: getSetting('company_whatsapp') || getSetting('company_phone'),
  address: getSetting('company_address'),
})
