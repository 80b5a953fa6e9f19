import type { ReactNode } from 'react'
import { currency } from '../../../../common/money'
import { usePos } from '../../../pos/state'
import { useFigures } from '../../../pos/use-figures'
import { useDocuments } from './use-source-document'

/** Says that the sale on the screen is a document's, and what that asks for. */
export function SourceBanner({ children }: { children: ReactNode }) {
  // TODO(delivery): the way back to the orders that it came from.
  const source = usePos(state => state.source)
  const loading = useDocuments(state => state.loading)
  const { checkoutTotal } = useFigures()
  if (!source && !loading) return children
  const due = source?.quoted ? checkoutTotal : source?.total || checkoutTotal
  return (
    <p className="two ready" role="status">
      <small>COBRANÇA REAL NO CAIXA • {loading || !source ? 'Carregando itens…' : source.label}</small>
      {!loading && source && (source.paid ? 'Pagamento já confirmado' : `${source.paymentLabel} • ${currency(due)}`)}
    </p>
  )
}
