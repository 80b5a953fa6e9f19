/*
 * Shows the shop's tickets beside a panel for the chosen one, or for a new one when none is
 * chosen. useTickets supplies the rows, and the chosen row decides the panel: a waiting ticket, a
 * thread with its reply, or the form. What is typed is kept here, above the panels, so it outlives
 * a change of choice. After a ticket or a reply is sent the list is read again, which brings the
 * new state back down to the panel.
 */
import '../../../assets/styles/office.css'
import './support.css'
import { LifeBuoy, Plus, RefreshCw } from 'lucide-react'
import { useRef, useState } from 'react'
import { rendererApi } from '../../shell/client'
import { Button } from '../../shell/kit/buttons/Button'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { Head } from '../../shell/kit/figures/Head'
import { Tag } from '../../shell/kit/figures/Tag'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { RequestFailed } from '../../shell/kit/lists/RequestFailed'
import { type Column, Table } from '../../shell/kit/lists/Table'
import { useListKeys } from '../../shell/kit/lists/use-list-keys'
import { notify } from '../../shell/kit/notices/notify'
import { useRun } from '../../shell/use-run'
import { formatDateTimeShort } from '../../shell/words/dates'
import { ChosenTicket, WaitingTicket } from './ChosenTicket'
import { NewTicketForm } from './NewTicketForm'
import { useTickets } from './use-tickets'
import { categoryText, emptyTicket, protocolText, stateText, type TicketRow } from './words'

/** What the shop asked the support, and what came back. */
export function SupportTicketsScreen() {
  const tickets = useTickets()
  const { busy, run, failure } = useRun()
  const [chosenId, choose] = useState<string>()
  // Whoever looks something up in another ticket finds what was typed as it was.
  const [written, write] = useState(emptyTicket)
  // Drafts of replies by ticket id; a ticket without one reads as empty text.
  const [answers, setAnswers] = useState<Record<string, string>>({})
  const corner = useRef<HTMLButtonElement>(null)
  const answerField = useRef<HTMLTextAreaElement>(null)
  // Looked up anew at each render, so the panel sees the newest row. If the ticket leaves the
  // list, chosen becomes undefined and the form takes its place.
  const chosen = tickets.rows?.find(({ id }) => id === chosenId)
  /** How many were sent: the next one begins with its subject again. */
  const [sent, setSent] = useState(0)
  // Choosing nothing is what brings up the form; the draft in written is left as it is.
  const startNew = () => choose(undefined)
  function correct({ id, subject, category, priority, message = '' }: TicketRow) {
    // A draft already begun is not overwritten: the refused text is copied in just when subject
    // and message are both empty. corrects carries the id of the refused ticket along to the
    // create call.
    if (!written.subject && !written.message) write({ subject, category, priority, message, corrects: id })
    startNew()
  }
  useListKeys({ next: corner, onClear: startNew })

  const create = () =>
    run('create', async () => {
      // On failure nothing after this runs, so the draft stays in the form and the message is
      // shown there through failure.
      const result = await rendererApi.invoke('support:ticket:create', written)
      // Not every result has the member, so it is looked for before it is read.
      if ('queued' in result && result.queued)
        notify('Chamado salvo offline. Ele será enviado automaticamente ao sincronizar.', 'warning')
      else notify('Chamado aberto com sucesso.')
      write(emptyTicket)
      // A new key makes React build the form anew, and its effect on mount puts the cursor back in
      // the subject.
      setSent(sent + 1)
      tickets.reload()
    })

  return (
    <main className="split office support-screen">
      <div className="work listing">
        <header className="tools">
          <Head above="SEUS PROTOCOLOS" title="Histórico de atendimento" />
          <Tag>{tickets.rows?.length ?? '…'}</Tag>
          {chosen && (
            <Button icon={Plus} onClick={startNew}>
              Novo chamado
            </Button>
          )}
          <IconButton icon={RefreshCw} label="Atualizar" busy={tickets.busy} onClick={tickets.reload} />
        </header>
        {!tickets.rows && tickets.error ? (
          <RequestFailed error={tickets.error} onRetry={tickets.reload} />
        ) : (
          <div className="rows fixed">
            <Table
              columns={columns}
              rows={tickets.rows}
              rowKey={({ id }) => id}
              current={chosen?.id}
              onRest={({ id }) => choose(id)}
              // The Tab key goes on to the next ticket, and chooses that.
              onOpen={() => answerField.current?.focus()}
              empty={
                <EmptyState
                  icon={LifeBuoy}
                  title="Nenhum chamado"
                  text="Abra o primeiro chamado quando precisar de ajuda."
                />
              }
            />
          </div>
        )}
        <footer className="foot">
          <small className="quiet" role="status">
            {[tickets.rows && tickets.error, tickets.waiting > 0 && `${tickets.waiting} aguardando envio`]
              .filter(Boolean)
              .join(' • ')}
          </small>
        </footer>
      </div>
      {chosen?.queued ? (
        <WaitingTicket ticket={chosen} corner={corner} onNew={() => (chosen.refused ? correct(chosen) : startNew())} />
      ) : chosen ? (
        <ChosenTicket
          key={chosen.id}
          ticket={chosen}
          answer={answers[chosen.id] ?? ''}
          onAnswer={text => setAnswers(before => ({ ...before, [chosen.id]: text }))}
          field={answerField}
          corner={corner}
          onNew={startNew}
          onChanged={tickets.reload}
        />
      ) : (
        <NewTicketForm
          key={sent}
          ticket={written}
          edit={change => write(before => ({ ...before, ...change }))}
          saving={busy === 'create'}
          error={failure.of === 'create' ? failure.message : ''}
          corner={corner}
          onSend={create}
        />
      )}
    </main>
  )
}

/**
 * Outside the component, so the table gets the same array at every render.
 */
const columns: readonly Column<TicketRow>[] = [
  {
    key: 'subject',
    label: 'Chamado',
    like: 'O que não funciona',
    cell: ticket => (
      <span className="two">
        <span>{ticket.subject}</span>
        <small className="quiet">{protocolText(ticket)}</small>
      </span>
    ),
  },
  {
    key: 'state',
    label: 'Situação',
    like: 'Impressão • respondido',
    // Refusal is looked at first: a refused ticket has the class loss whatever its status, and
    // otherwise an answered one has gain.
    cell: ticket => (
      <span className="two">
        <span className={ticket.refused ? 'loss' : ticket.status === 'answered' ? 'gain' : undefined}>
          {categoryText(ticket)} • {stateText(ticket)}
        </span>
        {ticket.priority === 'urgent' && <small className="waits">Urgente</small>}
      </span>
    ),
  },
  {
    key: 'last',
    label: 'Última mensagem',
    like: '00/00/0000, 00:00',
    cell: ({ last_message_at }) => formatDateTimeShort(last_message_at),
  },
]
