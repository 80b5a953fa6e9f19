import type { ReactNode } from 'react'
import { Link } from 'react-router'
import { currency } from '../../../../common/money'
import { usePos } from '../../../pos/state'
import type { LoadedSource } from '../../../pos/types'
import { useFigures } from '../../../pos/use-figures'
import { useDocuments } from './use-source-document'

/** It came from the list of orders; its tab stays as it is until somebody comes back to it. */
const isOrder = ({ type }: LoadedSource) => type === 'online' || type === 'ticket'

/** Says that the sale on the screen is a document's, and what that asks for. */
export function SourceBanner({ children }: { children: ReactNode }) {
  const source = usePos(state => state.source)
  const loading = useDocuments(state => state.loading)
  const { checkoutTotal } = useFigures()
  if (!source && !loading) return children
  const due = source?.quoted ? checkoutTotal : source?.total || checkoutTotal
  return (
    <p className="two ready" role="status">
      <small>COBRANÇA REAL NO CAIXA • {loading || !source ? 'Carregando itens…' : source.label}</small>
      {!loading && source && (
        <span>
          {source.paid ? 'Pagamento já confirmado' : `${source.paymentLabel} • ${currency(due)}`}
          {isOrder(source) && (
            <>
              {' • '}
              <Link to="/delivery">Voltar aos pedidos</Link>
            </>
          )}
        </span>
      )}
    </p>
  )
}
