import { useState } from 'react'
import { type Fields, idOf, textOf } from '../../../../common/fields'
import { isCreditReceiptRow } from '../../../../common/selling/sale-record'
import { soldObstacle } from '../../../../common/selling/sale-steps'
import type { SaleDetailAnswer } from '../../../../main/sales-history/detail'
import { EntryReason } from '../../../fiscal/documents/queue/EntryReason'
import { isHeldBack, type QueueEntry } from '../../../fiscal/documents/queue/entry'
import { FiscalIssueProgress } from '../../../fiscal/sale/FiscalIssueProgress'
import { FiscalRecipient543 } from '../../../fiscal/sale/FiscalRecipient'
import { Button } from '../../../shell/kit/buttons/Button'
import { Notice } from '../../../shell/kit/notices/Notice'
import { useShell } from '../../../shell/layout/shell'
import { useNow } from '../../../shell/use-now'
import { withNote } from '../../detail/facts'
import { possibleWith, saleNumberOf } from '../../list/row'
import { issueNote, putAway, retryNote, useNoteOf } from './note'

/** A sale without its note: why, and the ways to one. */
export function MissingNote({ details, refresh }: { details: SaleDetailAnswer; refresh(): Promise<void> }) {
  const { sale } = details
  const note = useNoteOf(sale)
  const { training } = useShell('training')
  const [asks, ask] = useState(false)
  const can = possibleWith(withNote(details), false)

  if (isCreditReceiptRow(sale)) return <p className="quiet">{soldObstacle(sale, 'issue note')}</p>
  if (!can.retryNote && !can.issueNote) return null
  if (note?.status === 'loading' || note?.status === 'success') return <FiscalIssueProgress state={note} />
  const practises = training.state?.trainingMode === true
  return (
    <>
      {note?.status === 'error' && (
        <Notice type="error" onClose={() => putAway(sale)}>
          <b>EMISSÃO NÃO CONCLUÍDA</b>
          <br />
          {note.error}
        </Notice>
      )}
      <Reason details={details} />
      {practises && <Notice>Este caixa está em treinamento. Volte o caixa para Produção para emitir a nota.</Notice>}
      <div className="sale-actions">
        {can.retryNote && (
          <Button disabled={practises} small="Com os mesmos dados" onClick={() => retryNote(sale, refresh)}>
            Reemitir NFC-e
          </Button>
        )}
        <Button disabled={practises} small="Com ou sem CPF/CNPJ" onClick={() => ask(true)}>
          Emitir e imprimir
        </Button>
      </div>
      {asks && (
        <FiscalRecipient543
          title="CPF/CNPJ na nota fiscal"
          saleNumber={saleNumberOf(sale)}
          current={customerOf(sale)}
          initialDocument={textOf(sale.customer_document)}
          submitLabel="Confirmar e emitir NFC-e"
          onCancel={() => ask(false)}
          onConfirm={recipient => {
            // The button that led here gives way to the note's steps: the next key belongs to this part of the sale.
            document.querySelector<HTMLElement>('.sale-panel [aria-selected="true"]')?.focus()
            ask(false)
            issueNote(sale, recipient, refresh)
          }}
        />
      )}
    </>
  )
}

/** What the sale knows of its customer; the record itself is read by the form. */
const customerOf = (sale: Fields): Fields => ({
  id: idOf(sale.customer_id),
  name: sale.customer_name,
  document: sale.customer_document,
})

/** Why the last attempt brought none. */
function Reason({ details: { sale, fiscalQueue, fiscalDocument } }: { details: SaleDetailAnswer }) {
  const now = useNow(10_000)
  if (!fiscalQueue) return null
  const entry: QueueEntry = {
    ...fiscalQueue,
    sale_number: sale.number,
    sale_total: sale.total,
    sale_created_at: sale.created_at,
    access_key: fiscalDocument?.access_key ?? null,
  }
  return <EntryReason of={entry} now={now} paused={isHeldBack(entry, now)} />
}
