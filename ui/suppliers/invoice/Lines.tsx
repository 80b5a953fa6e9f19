import { useState } from 'react'
import type { StoredInvoiceItem } from '../../../main/invoices/archive/types'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Tag } from '../../shell/kit/figures/Tag'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { formatQuantity3 } from '../../shell/tables/formats'
import { LineEditor } from './LineEditor'
import { stockOf } from './line'
import type { OpenInvoice } from './use-invoice'

/** What came, as it stands on the paper. A press opens a line to put it right. */
export function Lines({ invoice, locked }: { invoice: OpenInvoice; locked: boolean }) {
  const items = invoice.detail?.items ?? []
  const [opened, open] = useState(0)
  if (!items.length) return <EmptyState title="A nota não possui itens" text="" />
  return (
    <ol className="invoice-lines" aria-label="Itens da nota">
      {items.map(item => {
        const isOpen = item.id === opened
        return (
          <li key={item.id} aria-current={isOpen || undefined}>
            <button type="button" className="line" aria-expanded={isOpen} onClick={() => open(isOpen ? 0 : item.id)}>
              <Line invoice={invoice} item={item} />
            </button>
            {isOpen && <LineEditor invoice={invoice} item={item} locked={locked} />}
          </li>
        )
      })}
    </ol>
  )
}

function Line({ invoice, item }: { invoice: OpenInvoice; item: StoredInvoiceItem }) {
  const line = invoice.lineOf(item)
  const edited = Object.keys(invoice.lineEdits(item)).length > 0
  const { applied, needsRecovery } = stockOf(item, line, invoice.mode)
  const place = line.goods
    ? `${line.goods.name || 'Produto apagado'} • ${applied ? `entrada de ${formatQuantity3(applied)}` : 'fora do estoque'}`
    : 'Sem vínculo com o catálogo'
  return (
    <>
      <b>{formatQuantity3(line.quantity)}</b>
      <span className="two">
        <span>{line.description}</span>
        <small>
          {place} • {moneyText(line.unitCost, 4)} cada
        </small>
      </span>
      <span className="tags">
        {edited && <Tag type="warning">não confirmado</Tag>}
        {!edited && needsRecovery && <Tag type="error">{line.goods ? 'recuperar' : 'vincular'}</Tag>}
      </span>
      <b>{moneyText(item.total)}</b>
    </>
  )
}
