/*
 * Brings together two kinds of contact, requests sent through WhatsApp and messages from the
 * customers' area, and shows one of them beside the lists with its next step. What is shown is
 * worked out anew on each render from the data read and the key last pressed, so it can change by
 * itself when new data arrives. Every action therefore presses its own row first, to hold it in
 * place. Replies and status changes go through `send`, which reads the lists again once the write
 * has an answer; opening WhatsApp writes nothing.
 */
import '../panels.css'
import { BellOff, BellRing, MessagesSquare, RefreshCw } from 'lucide-react'
import { useRef, useState } from 'react'
import { type Fields, listOf, textOf } from '../../../../common/fields'
import { rendererApi } from '../../../shell/client'
import { Button } from '../../../shell/kit/buttons/Button'
import { IconButton } from '../../../shell/kit/buttons/IconButton'
import { Kbd } from '../../../shell/kit/buttons/Kbd'
import { NextStep } from '../../../shell/kit/buttons/NextStep'
import { Head } from '../../../shell/kit/figures/Head'
import { EmptyState } from '../../../shell/kit/lists/EmptyState'
import { type Column, Table } from '../../../shell/kit/lists/Table'
import { useListKeys } from '../../../shell/kit/lists/use-list-keys'
import { Notice } from '../../../shell/kit/notices/Notice'
import { useAction } from '../../../shell/request'
import { formatDayAndTime } from '../../../shell/words/dates'
import { formatCents, formatPhone } from '../../../shell/words/formats'
import { ChosenRequest, requestStandings } from './ChosenRequest'
import { ChosenThread } from './ChosenThread'
import { requestGreeting, type Thread, threadsOf } from './conversations'
import { useContactTone } from './use-contact-tone'
import { useConversations } from './use-conversations'

const requestColumns: Column<Fields>[] = [
  {
    key: 'customer',
    label: 'Solicitações pelo WhatsApp',
    // Where the date can't be formatted, its stored text is shown instead.
    cell: request => (
      <span className="two">
        {textOf(request.customer_name)}
        <small className="quiet">
          #{textOf(request.id)} • {formatDayAndTime(request.created_at) || textOf(request.created_at)}
        </small>
      </span>
    ),
  },
  {
    key: 'standing',
    label: 'Situação',
    // A status missing from `requestStandings` appears as its own text rather than as an empty
    // cell.
    cell: ({ status }) => requestStandings.find(([known]) => known === status)?.[1] ?? textOf(status),
  },
  { key: 'total', label: 'Total', number: true, cell: request => <b>{formatCents(request.total_cents)}</b> },
]
const threadColumns: Column<Thread>[] = [
  {
    key: 'customer',
    label: 'Mensagens na área do cliente',
    // A thread whose name equals its phone has no better name to show, so the number is formatted.
    // The line below is the last message, which is the newest.
    cell: ({ name, phone, messages }) => (
      <span className="two">
        {name === phone ? formatPhone(phone) : name}
        <small className="quiet">{textOf(messages.at(-1)?.body)}</small>
      </span>
    ),
  },
  {
    key: 'at',
    label: 'Última',
    number: true,
    // `at(-1)` is `undefined` for a thread without messages, hence the optional access.
    cell: ({ messages }) => formatDayAndTime(messages.at(-1)?.created_at) || textOf(messages.at(-1)?.created_at),
  },
]

/** Who asked for goods through WhatsApp, and who wrote in the customers' area of the store. */
export function StoreConversationsPanel() {
  const tone = useContactTone()
  // The tone is handed over as a callback; nothing in this component plays it directly.
  const read = useConversations(tone.play)
  const write = useAction('commerce433:request')
  // The key of the chosen row, from either table. The prefix keeps the two apart: `i` stands
  // before the id of a request and `m` before the phone of a thread, so an id and a phone with the
  // same digits can't be confused. While it is empty, the defaults below choose.
  const [pressed, press] = useState('')
  // Drafts by phone number, so that moving to another thread and back loses nothing.
  const [replies, setReplies] = useState<Record<string, string>>({})
  // Why WhatsApp could not be opened. It comes first in the notice, so it has to be cleared before
  // another action or it would hide that action's error.
  const [unopened, setUnopened] = useState('')
  const corner = useRef<HTMLButtonElement>(null)
  useListKeys({ next: corner })

  // Stays `undefined` until data is there, which is different from an empty list.
  const requests = read.data && listOf(read.data.rows)
  const threads = read.data && threadsOf(listOf(read.data.messages))
  // The order of choice is the pressed thread, the pressed request, the first request with status
  // `new`, then the first thread. A pressed key that no longer matches a row falls through to the
  // defaults. At most one of `request` and `shown` is set, so the aside and the button at the foot
  // always agree.
  const thread = threads?.find(({ phone }) => pressed === `m${phone}`)
  const request = thread
    ? undefined
    : (requests?.find(({ id }) => pressed === `i${id}`) ?? requests?.find(({ status }) => status === 'new'))
  const shown = thread ?? (request ? undefined : threads?.[0])
  const reply = (shown && replies[shown.phone]) ?? ''

  // Replies and status changes share this path and differ only in `data`. Without an answer
  // nothing is read again, and the falsy result tells `answerCustomer` to keep the draft.
  async function send(data: Fields) {
    setUnopened('')
    const answer = await write({ path: 'inquiry-status', method: 'POST', data })
    if (answer) read.reload()
    return answer
  }
  // The text is sent trimmed, but the draft is compared with the untrimmed `reply` from the moment
  // of sending. If "Oi " was sent and the box still holds "Oi ", it is emptied; if it now holds
  // "Oi, tudo bem?", it stays. The updater function is needed to see the draft as it is after the
  // wait.
  async function answerCustomer({ phone }: Thread) {
    press(`m${phone}`)
    if (await send({ phone, reply: reply.trim() }))
      // What was typed meanwhile is the next message.
      setReplies(replies => (replies[phone] === reply ? { ...replies, [phone]: '' } : replies))
  }
  // A rejected call ends up as text in the notice instead of an unhandled rejection. The status of
  // the request is left alone; that is changed only through the select.
  async function openWhatsApp(request: Fields) {
    press(`i${request.id}`)
    setUnopened('')
    await rendererApi
      .invoke('contacts:open-whatsapp', { phone: request.phone, message: requestGreeting(request) })
      .catch(({ message }) => setUnopened(message))
  }

  return (
    <>
      <div className="work listing store-panel">
        <Head
          level={1}
          above="CONTATOS E SOLICITAÇÕES"
          title="Conversas do catálogo"
          below="Atualização a cada 30 segundos enquanto esta área estiver aberta. Solicitações são conversas para fechar a compra; não representam pagamento ou baixa de estoque."
        >
          <span className="tools">
            <Button
              look="ghost"
              icon={tone.on ? BellRing : BellOff}
              aria-label={tone.on ? 'Som ativado' : 'Ativar aviso sonoro'}
              aria-pressed={tone.on}
              onClick={tone.toggle}
            >
              <span data-extra>{tone.on ? 'Som ativado' : 'Ativar aviso sonoro'}</span>
            </Button>
            <IconButton icon={RefreshCw} label="Atualizar" onClick={read.reload} />
          </span>
        </Head>
        <Notice type="error">{unopened || write.error || read.error}</Notice>
        <div className="rows store-conversations">
          {(requests || !read.error) && (
            <Table
              columns={requestColumns}
              rows={requests}
              rowKey={({ id }) => `i${id}`}
              current={request && `i${request.id}`}
              onRest={({ id }) => press(`i${id}`)}
              empty={<EmptyState icon={MessagesSquare} title="Nenhuma solicitação recebida." text="" />}
            />
          )}
          {threads && threads.length > 0 && (
            <Table
              columns={threadColumns}
              rows={threads}
              rowKey={({ phone }) => `m${phone}`}
              current={shown && `m${shown.phone}`}
              onRest={({ phone }) => press(`m${phone}`)}
            />
          )}
        </div>
      </div>
      <section className="aside" aria-label="Conversa escolhida">
        {request && (
          <ChosenRequest
            request={request}
            busy={write.busy}
            onStatus={status => {
              // A request may be on screen only because it is the first `new` one. Without this
              // press, setting it to `contacted` would make it lose that place after the reload,
              // and another contact would take over the aside.
              press(`i${request.id}`)
              send({ id: request.id, status })
            }}
          />
        )}
        {shown && (
          <ChosenThread
            thread={shown}
            reply={reply}
            onReply={text => {
              // Typing holds the thread in place. One that is shown merely by default would
              // otherwise give way to a `new` request as soon as the next read brought one, in the
              // middle of the reply.
              press(`m${shown.phone}`)
              setReplies({ ...replies, [shown.phone]: text })
            }}
          />
        )}
        {!request && !shown && (
          <div className="empty">
            <p className="quiet">A conversa escolhida aparece aqui, com o próximo passo.</p>
          </div>
        )}
      </section>
      {shown ? (
        <NextStep
          ref={corner}
          shortcut="Ctrl+Enter"
          busy={write.busy}
          disabled={!reply.trim()}
          onClick={() => answerCustomer(shown)}
        >
          Enviar resposta
        </NextStep>
      ) : (
        <NextStep
          ref={corner}
          hint={<Kbd>Ctrl+Enter</Kbd>}
          disabled={!request}
          onClick={() => request && openWhatsApp(request)}
        >
          Abrir conversa no WhatsApp
        </NextStep>
      )}
    </>
  )
}
