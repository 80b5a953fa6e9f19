import { documentText } from '../../../common/documents'
import { textOf } from '../../../common/fields'
import type { StoredInvoice } from '../../../main/invoices/archive/types'
import { formatDate } from '../../shell/words/dates'

type Invoice = StoredInvoice & { supplier_name: string | null; photo_pages_json?: string | null }

/** "NF 48217" */
export const numberText = ({ number }: Pick<Invoice, 'number'>): string =>
  textOf(number) ? `NF ${textOf(number)}` : 'Sem número'

/** "Série 1 • 12345678": the end of the key tells two of one number apart. */
export const seriesText = ({ series, access_key }: Pick<Invoice, 'series' | 'access_key'>): string =>
  [`Série ${textOf(series) || '—'}`, textOf(access_key).slice(-8)].filter(Boolean).join(' • ')

export const senderOf = ({ supplier_name, issuer_name }: Invoice): string =>
  textOf(supplier_name) || textOf(issuer_name) || 'Não vinculado'

export const documentOf = ({ issuer_document }: Invoice): string => documentText(issuer_document)

export const isManual = ({ status }: Pick<Invoice, 'status'>): boolean => status === 'manual'

export const hasPhotos = ({ photo_pages_json: pages }: Invoice): boolean => !!pages && pages !== '[]'

export function originOf(invoice: Invoice): string {
  if (hasPhotos(invoice)) return 'Fotos conferidas'
  return isManual(invoice) ? 'Lançamento manual' : 'XML importado'
}

export const issuedOn = ({ issue_date, created_at }: Invoice): string => formatDate(textOf(issue_date) || created_at)

/** When it came in, and under which code its products are found again. An older one has none. */
export function entryOf(invoice: Invoice): { day: string; code: string } {
  const { import_code, imported_at, created_at } = invoice
  const code = textOf(import_code)
  // The code names the same day.
  if (code) return { day: formatDate(textOf(imported_at) || created_at), code }
  return { day: isManual(invoice) ? formatDate(created_at) : 'Anterior', code: 'sem código' }
}
