import { maskCpfCnpj } from '../../../common/documents'
import { textOf } from '../../../common/fields'
import { rendererApi } from '../../shell/client'
import type { LookupRecord } from '../../shell/kit/fields/RecordLookupField'
import { formatPhone } from '../../shell/words/formats'

/** Lets a lookup field choose among all active customers, each with what tells them apart. */
export async function findCustomers(_channel: string, question: unknown): Promise<{ rows: LookupRecord[] }> {
  const { search = '', id } = question as { search?: string; id?: number }
  const rows = id
    ? [await rendererApi.invoke('checkout:customer-get', { id })]
    : (await rendererApi.invoke('customers:picker-search', { search, page: 1, pageSize: 20 })).rows
  return {
    rows: rows.map(customer => {
      const phone = textOf(customer.whatsapp) || textOf(customer.phone)
      const facts = [maskCpfCnpj(customer.document), phone && formatPhone(phone)]
      return { ...customer, reference: facts.filter(Boolean).join(' • ') }
    }),
  }
}
