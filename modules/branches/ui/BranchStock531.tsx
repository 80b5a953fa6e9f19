import { Store } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { rendererApi } from '../../../ui/shell/client'
import { errorMessage } from '../../../ui/shell/error-message'
import { Button } from '../../../ui/shell/kit/buttons/Button'
import { Notice } from '../../../ui/shell/kit/notices/Notice'
import { formatDateTimeShort } from '../../../ui/shell/words/dates'
import { formatQuantity6 } from '../../../ui/shell/words/formats'
import type { StockElsewhere } from '../main/records/other-stock'

/** What the linked companies have of a product: one line, until somebody asks. */
export function BranchStock531({ productId }: { productId: number }) {
  const [rows, setRows] = useState<StockElsewhere[]>()
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState('')
  const latest = useRef(0)

  // biome-ignore lint/correctness/useExhaustiveDependencies: another product has other stocks.
  useEffect(() => {
    latest.current++
    setRows(undefined)
    setError('')
    setBusy(false)
  }, [productId])

  async function ask() {
    const mine = ++latest.current
    setBusy(true)
    setError('')
    try {
      const answer = await rendererApi.invoke('branches:productStock', { productId })
      if (mine === latest.current) setRows(answer.rows)
    } catch (failure) {
      if (mine === latest.current) setError(errorMessage(failure))
    }
    if (mine === latest.current) setBusy(false)
  }

  if (!(productId > 0)) return null
  return (
    <section className="branch-stock" aria-label="Estoque nas outras lojas">
      <header className="tools">
        <span className="two grow">
          Estoque nas outras lojas
          <small className="quiet">Saldos separados por empresa e variação</small>
        </span>
        <Button icon={Store} busy={busy && 'Consultando…'} onClick={ask}>
          {rows ? 'Atualizar saldos' : 'Consultar lojas vinculadas'}
        </Button>
      </header>
      <Notice type="error">{error}</Notice>
      {rows?.length === 0 && <Notice>Nenhuma loja vinculada. Autorize o vínculo em Filiais e transferências.</Notice>}
      {rows && rows.length > 0 && (
        <ul className="entries">
          {rows.map(row => (
            <li key={row.tenantId}>
              <StockOf row={row} />
            </li>
          ))}
        </ul>
      )}
    </section>
  )
}

function StockOf({ row }: { row: StockElsewhere }) {
  if (row.error !== undefined)
    return (
      <span className="two grow">
        {row.companyName}
        <small role="alert">{row.error}</small>
      </span>
    )
  const { product, lastSync } = row
  if (!product)
    return (
      <span className="two grow">
        {row.companyName}
        <small className="quiet">Produto ainda não vinculado nesta loja.</small>
      </span>
    )
  const { stock, available, reserved, unit, variants } = product
  return (
    <>
      <span className="two grow">
        {row.companyName}
        <small className="quiet">
          Disponível: {formatQuantity6(available)} • Reservado: {formatQuantity6(reserved)}
        </small>
        {variants.map(size => (
          <small key={size.id} className="quiet">
            {size.name} — {formatQuantity6(size.stock)} {unit}
          </small>
        ))}
        <small className="quiet">
          Base local • {lastSync ? formatDateTimeShort(lastSync) : 'Sem sincronização registrada'}
        </small>
      </span>
      <b>
        {formatQuantity6(stock)} {unit}
      </b>
    </>
  )
}
