import type { Fields } from '../../../../common/fields'
import { firstFilled } from '../../../../common/fiscal/credentials'

/** Fields of the set-up by where the shop has written the same thing before. */
const profile = {
  legalName: ['company_legal_name', 'company_name'],
  tradeName: ['company_name'],
  document: ['company_cnpj', 'company_document'],
  stateRegistration: ['company_ie'],
  municipalRegistration: ['company_im', 'company_municipal_registration'],
  address: ['company_address'],
  number: ['company_number'],
  complement: ['company_complement'],
  neighborhood: ['company_neighborhood'],
  cityCode: ['company_city_code'],
  city: ['company_city'],
  state: ['company_state'],
  zipCode: ['company_zip'],
  phone: ['company_phone'],
  email: ['company_email'],
}

/**
 * A shop that sets up its notes for the first time has told its name and address already: they stand there to be checked
 * and saved. A set-up that names a company is left alone.
 */
export function proposedCompany(config: Fields, settings: Fields): Fields {
  if (firstFilled(config, 'legalName', 'document')) return {}
  const known = Object.fromEntries(
    Object.entries(profile)
      .map(([field, keys]) => [field, firstFilled(settings, ...keys)] as const)
      .filter(([field, value]) => value && !firstFilled(config, field)),
  )
  // Often written in one line.
  const [, street, number] = /^(.+?),\s*(\d+\w?)$/.exec(known.address ?? '') ?? []
  return street && !known.number ? { ...known, address: street, number } : known
}
