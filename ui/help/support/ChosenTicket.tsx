/*
 * Shows the side panel for one ticket in two forms: a thread with a field to reply, or a waiting
 * ticket with its own text. ChosenTicket reads the detail by the ticket's id, reads it again when
 * the row from the list has changed, and puts the result of a sent reply in front until newer data
 * arrives. The text being typed belongs to the caller and comes in through answer and onAnswer. A
 * closed ticket offers a new ticket where the send button would stand.
 */
import { type Ref, useEffect, useRef, useState } from 'react'
import type { TicketDetail } from '../../../main/support/tickets/records'
import { rendererApi } from '../../shell/client'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { Head } from '../../shell/kit/figures/Head'
import { RequestFailed } from '../../shell/kit/lists/RequestFailed'
import { Skeleton } from '../../shell/kit/lists/Skeleton'
import { Notice } from '../../shell/kit/notices/Notice'
import { notify } from '../../shell/kit/notices/notify'
import { useRequest } from '../../shell/request'
import { useRun } from '../../shell/use-run'
import { formatDateTimeShort } from '../../shell/words/dates'
import { protocolText, type TicketRow } from './words'

type Props = {
  ticket: TicketRow
  answer: string
  onAnswer(text: string): void
  /**
   * The caller holds this ref so that it can put the cursor in the reply from the list.
   */
  field: Ref<HTMLTextAreaElement>
  /**
   * Goes to whichever main button is shown, the one that sends or the one that starts a new
   * ticket.
   */
  corner: Ref<HTMLButtonElement>
  onNew(): void
  onChanged(): void
}

/** What was written about the chosen ticket, and the place to go on writing. */
export function ChosenTicket({ ticket, answer, onAnswer, field, corner, onNew, onChanged }: Props) {
  const found = useRequest('support:ticket:detail', { id: ticket.id })
  const { busy, run } = useRun()
  /** Newer than what was asked for. */
  const [answered, setAnswered] = useState<TicketDetail>()
  const { reload } = found
  // A change of count or status shows that the list knows more than the detail does: "3 answered"
  // turning into "3 closed" asks for the thread again.
  const known = `${ticket.message_count} ${ticket.status}`
  const shown = useRef(known)
  // The list has heard of an answer.
  useEffect(() => {
    // On the first run both are equal, so opening a ticket does not ask twice.
    if (shown.current !== known) reload()
    shown.current = known
  }, [known, reload])
  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever was read just now is newer.
  useEffect(() => setAnswered(undefined), [found.data])

  const detail = answered ?? found.data
  // Until the detail is there, the row of the list tells whether the ticket is closed.
  const closed = (detail?.ticket.status ?? ticket.status) === 'closed'

  const send = () =>
    run('reply', async () => {
      // A failed call throws here, so the text stays in the field and the list is not asked again.
      const result = await rendererApi.invoke('support:ticket:reply', { id: ticket.id, message: answer })
      // A queued reply brings no thread with it, so what is shown stays as it was.
      if ('queued' in result) notify('Resposta salva offline para envio automático.', 'warning')
      else {
        setAnswered(result)
        notify('Resposta enviada.')
      }
      onAnswer('')
      onChanged()
    })

  return (
    <>
      <section className="aside ticket" aria-label="Chamado escolhido">
        <Head above={protocolText(ticket)} title={ticket.subject} />
        {detail ? (
          <Thread messages={detail.messages} />
        ) : found.error ? (
          <RequestFailed error={found.error} onRetry={reload} />
        ) : (
          <div className="skeletons" aria-busy="true">
            <Skeleton>Suporte, num dia qualquer</Skeleton>
            <Skeleton>Uma resposta que ocupa quase a linha</Skeleton>
          </div>
        )}
        {detail && !closed && (
          <textarea
            ref={field}
            className="input"
            rows={4}
            aria-label="Resposta"
            placeholder="Digite sua resposta..."
            // What is typed after the press would be lost with what was sent.
            readOnly={!!busy}
            value={answer}
            onChange={event => onAnswer(event.target.value)}
            // What was typed stays with its ticket.
            onKeyDown={({ key }) => key === 'Escape' && onNew()}
          />
        )}
      </section>
      {closed ? (
        <NewTicketStep corner={corner} onNew={onNew} hint="este foi encerrado" />
      ) : (
        <NextStep
          ref={corner}
          shortcut="Ctrl+Enter"
          busy={busy === 'reply' && 'Enviando...'}
          disabled={!detail || !answer.trim()}
          onClick={send}
        >
          Enviar resposta
        </NextStep>
      )}
    </>
  )
}

/** The newest message stays in view, right above the answer. */
function Thread({ messages }: Pick<TicketDetail, 'messages'>) {
  const end = useRef<HTMLLIElement>(null)
  // The count is what moves the view: reading the same messages again leaves the reader where they
  // had scrolled to.
  const count = messages.length
  // biome-ignore lint/correctness/useExhaustiveDependencies: only a new message moves the thread.
  useEffect(() => {
    // An empty thread has no last line, and then there is nothing to scroll to.
    end.current?.scrollIntoView({ block: 'end' })
  }, [count])
  return (
    <ol className="thread">
      {messages.map((message, at) => (
        <li key={message.id || at} ref={at === count - 1 ? end : undefined} data-author={message.author_type}>
          <small>
            <b>{message.author_name}</b> {formatDateTimeShort(message.created_at)}
          </small>
          <p>{message.message}</p>
        </li>
      ))}
    </ol>
  )
}

/** It has no answers yet: the support has not seen it, or did not take it. */
export const WaitingTicket = ({ ticket, corner, onNew }: Pick<Props, 'ticket' | 'corner' | 'onNew'>) => (
  <>
    <section className="aside ticket" aria-label="Chamado escolhido">
      <Head above={protocolText(ticket)} title={ticket.subject} />
      <p className="ticket-words">{ticket.message}</p>
      {ticket.refused ? (
        <Notice type="error">{ticket.last_error}</Notice>
      ) : (
        <Notice>Este chamado está salvo no computador e será enviado ao sincronizar.</Notice>
      )}
    </section>
    <NewTicketStep corner={corner} onNew={onNew} hint={ticket.refused && 'com este texto, para corrigir'} />
  </>
)

/**
 * Shared by a closed and a waiting ticket, so that both lead on by the same button and shortcut.
 */
const NewTicketStep = ({
  corner,
  onNew,
  hint,
}: Pick<Props, 'corner' | 'onNew'> & { hint?: string | false | undefined }) => (
  <NextStep ref={corner} shortcut="Ctrl+Enter" hint={hint} onClick={onNew}>
    Novo chamado
  </NextStep>
)
