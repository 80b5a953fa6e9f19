/*
 * Gathers the company's settings into one flat payload, read anew at each call. The document goes
 * through documentOf and the phone through digitsOf; the other settings go as getSetting gives
 * them.
 */
import { documentOf } from '../../../../common/documents'
import { digitsOf } from '../../../../common/text'
import { now } from '../../../frame/clock'
import { getSetting } from '../../../frame/settings'

/** Who the company is, in the words of the push. */
export function companyProfileSyncPayload() {
  // Reduced once, because four fields below carry this same number and have to agree.
  const phone = digitsOf(getSetting('company_phone'))
  // updatedAt comes from the clock at each call, not from the last change of a setting.
  return {
    companyName: getSetting('company_name'),
    tradeName: getSetting('company_name'),
    legalName: getSetting('company_legal_name'),
    document: documentOf(getSetting('company_document')),
    phone,
    whatsapp: phone,
    companyPhone: phone,
    contactPhone: phone,
    email: getSetting('company_email'),
    address: getSetting('company_address'),
    city: getSetting('company_city'),
    state: getSetting('company_state'),
    zipCode: getSetting('company_zip'),
    updatedAt: now(),
  }
}
