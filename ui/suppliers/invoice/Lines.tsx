/*
 * Lists the invoice's items as buttons and puts the editor under the one that is open. Lines holds
 * only the id of the open item; typed values and the mode come from the invoice hook, so closing
 * an editor here does not touch them. Each row lays the typed values over the stored ones and
 * derives its place in the catalog and its tags from the result.
 */
import { memo, useCallback, useState } from 'react'
import type { NegativeMode } from '../../../common/purchasing/stock'
import type { StoredInvoiceItem } from '../../../main/invoices/archive/types'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Tag } from '../../shell/kit/figures/Tag'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { formatQuantity3 } from '../../shell/words/formats'
import { LineEditor } from './LineEditor'
import { changesOf, stockOf, storedLine, type TypedLine } from './line'
import type { OpenInvoice } from './use-invoice'

/** What came, as it stands on the paper. A press opens a line to put it right. */
export function Lines({ invoice, locked }: { invoice: OpenInvoice; locked: boolean }) {
  const items = invoice.detail?.items ?? []
  // 0 means that no line is open, so at most one editor is drawn at a time.
  const [opened, open] = useState(0)
  // Reads the open id from the updater's argument and so needs no dependencies. The function stays
  // the same between drawings; a new one each time would make the memo of Line useless.
  const toggle = useCallback((id: number) => open(now => (now === id ? 0 : id)), [])
  if (!items.length) return <EmptyState title="A nota não possui itens" text="" />
  return (
    <ol className="invoice-lines short-lines" aria-label="Itens da nota">
      {items.map(item => (
        <li key={item.id} ref={item.id === opened ? keepInView : undefined}>
          <Line
            item={item}
            typed={invoice.typedLine(item)}
            mode={invoice.mode}
            open={item.id === opened}
            onPress={toggle}
          />
          {item.id === opened && <LineEditor invoice={invoice} item={item} locked={locked} />}
        </li>
      ))}
    </ol>
  )
}

/** The line above it that was open has just given up its room. */
const keepInView = (element: HTMLElement | null) => element?.scrollIntoView({ block: 'nearest' })

/** Drawn again only when it changes itself: an invoice may have hundreds. */
const Line = memo(function Line({
  item,
  typed,
  mode,
  open,
  onPress,
}: {
  item: StoredInvoiceItem
  /**
   * Undefined while nothing was typed. The memo compares by reference, so an untouched line is
   * skipped only if it gets the same value as before.
   */
  typed: TypedLine | undefined
  mode: NegativeMode
  open: boolean
  onPress(id: number): void
}) {
  const stored = storedLine(item)
  // Spreading undefined adds nothing, so an untouched line equals the stored one.
  const line = { ...stored, ...typed }
  // Judged by the changes against the stored line, not by the mere presence of typed values. An
  // edited line shows only that tag; the one for recovery waits until the edit is gone.
  const edited = Object.keys(changesOf(stored, typed)).length > 0
  const { applied, needsRecovery } = stockOf(item, line, mode)
  const place = line.goods
    ? `${line.goods.name || 'Produto apagado'} • ${applied ? `entrada de ${formatQuantity3(applied)}` : 'fora do estoque'}`
    : 'Sem vínculo com o catálogo'
  return (
    <button type="button" className="line" aria-expanded={open} onClick={() => onPress(item.id)}>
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
    </button>
  )
})
