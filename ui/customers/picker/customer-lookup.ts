import { documentText } from '../../../common/documents'
import { textOf } from '../../../common/fields'
import { personLookup } from '../../cash/form/people-lookup'
import { rendererApi } from '../../shell/client'
import type { Lookup, LookupRecord } from '../../shell/kit/fields/RecordLookupField'
import { formatPhone } from '../../shell/words/formats'

/** With what tells customers of one name apart. */
function found(customer: LookupRecord): LookupRecord {
  const phone = textOf(customer.whatsapp) || textOf(customer.phone)
  const facts = [documentText(customer.document), phone && formatPhone(phone)]
  return { ...customer, reference: facts.filter(Boolean).join(' • ') }
}

/** Lets a lookup field choose among all active customers. */
export const customerLookup: Lookup = {
  ...personLookup,
  placeholder: 'Nome, telefone ou documento',
  async find(search) {
    const { rows } = await rendererApi.invoke('customers:picker-search', { search, page: 1, pageSize: 20 })
    return rows.map(found)
  },
  read: async id => found(await rendererApi.invoke('checkout:customer-get', { id: Number(id) })),
}
