import { type Fields, isSet, textOf } from '../../../../common/fields'
import { inferFiscalDocumentType } from '../../../../common/fiscal/document-type'
import { noteStanding } from '../../../../common/fiscal/standing'
import { isOnlineSale, lower } from '../../../../common/selling/sale-record'

/** The document that a sale has or, while it has none, that was asked for. */
function fiscalDocumentKind(sale: Fields): 'nfe' | 'nfce' | 'non_fiscal' | '' {
  const asked = lower(sale.requested_document_type)
  return inferFiscalDocumentType(sale) || (asked === 'nfe' || asked === 'nfce' ? asked : '')
}

const isNote = (sale: Fields): boolean => ['nfe', 'nfce'].includes(fiscalDocumentKind(sale))

export function fiscalDocumentLabel(sale: Fields): 'NFC-e' | 'NF-e' | 'Comprovante' {
  const kind = fiscalDocumentKind(sale)
  return kind === 'nfce' ? 'NFC-e' : kind === 'nfe' ? 'NF-e' : 'Comprovante'
}

/** Of a document; of a sale, its `fiscal_status` must stand in for the status. */
export const isFiscalAuthorized = (document: Fields): boolean =>
  isNote(document) && noteStanding(textOf(document.status) || document.fiscal_status) === 'authorized'

export type FiscalBadge = { tone: 'success' | 'warning' | 'danger' | 'muted'; text: string }

/** How the note of a sale stands, in two or three words. */
export function fiscalBadge(sale: Fields): FiscalBadge {
  const label = fiscalDocumentLabel(sale)
  const standing = noteStanding(sale.fiscal_status)
  const waits = lower(sale.fiscal_payment_policy) === 'after_payment' ? lower(sale.fiscal_payment_state) : ''
  if (waits === 'waiting_payment' && !['cancelled', 'refund_pending', 'refunded'].includes(textOf(sale.status)))
    return { tone: 'warning', text: 'NOTA AO QUITAR' }
  if (lower(sale.fiscal_document_type) === 'nfse')
    return { tone: 'muted', text: standing === 'cancelled' ? 'NFS-e cancelada' : 'NFS-e pendente' }
  if (waits.startsWith('blocked_')) return { tone: 'warning', text: 'FISCAL: REVISAR' }
  if (standing === 'cancelled') return { tone: 'muted', text: `${label} cancelada` }
  if (isOnlineSale(sale)) return { tone: 'muted', text: 'Pedido online' }
  if (fiscalDocumentKind(sale) === 'non_fiscal') {
    const practice = lower(sale.fiscal_provider) === 'local_training'
    return { tone: 'muted', text: practice ? 'Treinamento • não fiscal' : 'Comprovante não fiscal' }
  }
  if (isFiscalAuthorized({ ...sale, status: sale.fiscal_status }))
    return { tone: 'success', text: `${label} autorizada` }
  if (standing === 'maybe') return { tone: 'warning', text: `${label} a confirmar` }
  if (standing === 'refused' || textOf(sale.fiscal_error)) return { tone: 'danger', text: `${label} com erro` }
  if (isSet(sale.fiscal_requested) && isNote(sale)) return { tone: 'warning', text: `${label} pendente` }
  return { tone: 'muted', text: 'Sem nota fiscal' }
}
