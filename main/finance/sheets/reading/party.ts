import { wholeDocument } from '../../../../common/documents'
import { brazilianStates } from '../../../../common/fiscal/states'
import { normalizedImportHeader } from '../../../../common/text'
import type { SheetParty } from '../types'
import type { AccountField, ColumnMapping } from './columns'

export const partyOf = (text: (field: AccountField) => string, mapping: ColumnMapping): SheetParty => ({
  name: text('person'),
  document: documentIn(text('partyDocument')),
  external_code: text('externalCode').replace(/\.0+$/, ''),
  phone: text('phone'),
  email: text('email'),
  address: text('address'),
  // "Número documento" names a bill, not a house.
  number: mapping.number === mapping.documentNumber ? '' : text('number'),
  complement: text('complement'),
  neighborhood: text('neighborhood'),
  city: text('city'),
  state: stateIn(text('state')),
  zip_code: text('zipCode'),
})

/** Many people share 000.000.000-00, which some program asked for. */
export function documentIn(text: string): string {
  const document = text && wholeDocument(text)
  return /^(\d)\1*$/.test(document) ? '' : document
}

const states = new Map<string, string>(
  brazilianStates.flatMap(([code, name]) => [code, name].map(text => [normalizedImportHeader(text), code] as const)),
)

/** "Estado" may also be that of the account: "Pago". */
const stateIn = (text: string): string => states.get(normalizedImportHeader(text)) ?? ''
