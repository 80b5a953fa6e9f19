import { useState } from 'react'
import { textOf } from '../../../common/fields'
import { quoteStatus } from '../../../common/selling/quote-status'
import { Button } from '../../shell/kit/buttons/Button'
import { Dialog } from '../../shell/kit/dialogs/Dialog'
import { Field } from '../../shell/kit/fields/Field'
import { Head } from '../../shell/kit/figures/Head'
import { Tag } from '../../shell/kit/figures/Tag'
import { Notice } from '../../shell/kit/notices/Notice'
import { warn } from '../../shell/kit/notices/warn'
import { formatDayAndTime } from '../../shell/words/dates'
import { isQuoteAccepted, quoteStatusText, quoteToneTypes } from '../../shell/words/sale/quotes'
import type { Quote } from '../editor/draft'
import type { QuoteActions } from '../use-quote-actions'
import { StatusChoice } from './StatusChoice'
import type { BegunText } from './use-begun-texts'

/** How the negotiation went so far, and what came of the last talk. */
export function HistoryDialog({
  quote,
  words,
  actions,
  onClose,
}: {
  quote: Quote
  words: BegunText
  actions: QuoteActions
  onClose(): void
}) {
  // A word about an accepted quote does not open the negotiation again.
  const accepted = !!quote.sale_id || isQuoteAccepted(quote.status)
  const [status, setStatus] = useState(accepted ? quote.status : 'negotiation')
  const { failure } = actions
  const { text: note, write, done } = words

  async function add() {
    if (!note.trim()) return warn('Descreva o andamento da negociação.')
    if (await actions.addNote(status, note)) done(note)
  }

  const talk = async () => {
    if (await actions.handOver('quotes:charge', { phone: quote.customer_phone, note })) done(note)
  }

  return (
    <Dialog
      title={`Histórico de ${quote.quote_number}`}
      wide
      className="quote-history"
      initialFocus="textarea"
      onClose={onClose}
      onSubmit={add}
      actions={
        <>
          {!quote.sale_id && (
            <Button disabled={!!actions.busy} onClick={talk}>
              Abrir negociação
            </Button>
          )}
          <Button
            look="primary"
            type="submit"
            disabled={!!actions.busy}
            busy={actions.busy === 'note' && 'Registrando...'}
          >
            Registrar andamento
          </Button>
        </>
      }
    >
      <Head
        title="Acompanhe cada passo da negociação"
        below="Nenhuma destas mudanças de status gera venda, cobrança ou baixa de estoque."
      />
      <Field label="Status">
        <StatusChoice value={status} onChange={setStatus} />
      </Field>
      <Field label="Andamento">
        <textarea
          className="input"
          rows={2}
          placeholder="Ex.: cliente pediu novo prazo, aguardando pagamento..."
          value={note}
          onChange={event => write(event.target.value)}
        />
      </Field>
      <Notice type="error">{['note', 'quotes:charge'].includes(failure.of) && failure.message}</Notice>
      <ol className="bill">
        {[...quote.events].reverse().map(event => (
          <li key={event.id}>
            <span className="two">
              {textOf(event.note) || 'Movimentação registrada.'}
              <small>
                {formatDayAndTime(event.createdAt)} • {textOf(event.actor) || 'PDV'}
              </small>
            </span>
            <Tag type={quoteToneTypes[quoteStatus(event.status).tone]}>
              {textOf(event.statusLabel) || quoteStatusText(event.status)}
            </Tag>
          </li>
        ))}
        {!quote.events.length && <li className="quiet">Nenhuma movimentação registrada.</li>}
      </ol>
    </Dialog>
  )
}
