/*
 * Puts together from the settings how the shop names itself on paper and in messages.
 */
import { getSetting } from '../../../../main/frame/settings'

export type Company = { name: string; document: string; phone: string; address: string }

/**
 * The order of the names is their rank: the first setting with a value wins, and '' stands for
 * none.
 */
const first = (...names: Parameters<typeof getSetting>[0][]) => names.map(name => getSetting(name)).find(Boolean) ?? ''

/** Who looks after the animals, as its papers and messages say. */
export const petshopCompany = (): Company => ({
  name: first('company_trade_name', 'company_name') || 'QuorvoOnline Pet Shop',
  document: first('company_document', 'cnpj'),
  phone: first('company_whatsapp', 'company_phone', 'phone'),
  address: first('company_address'),
})
