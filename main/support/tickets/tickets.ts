import { type Fields, idOf, listOf, numberOf, textOf } from '../../../common/fields'
import { recordOf, storedRecord } from '../../../common/json'
import { messageOf } from '../../frame/failure'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { isCloudSilent } from '../../server/memory'
import { confirmed } from '../../server/outcome'
import { type CloudRecord, serverRequest } from '../../server/request'
import { flushSupportOutbox, type KeptForSupport, putAwayRefused, sendToSupport, waitingForSupport } from '../outbox'
import type { TicketDetail, TicketList, TicketRow } from './records'

const reading = { timeout: 20_000, retries: 1, cacheTtl: 0, requireFresh: true }
const local = 'local:'
const isLocal = (id: string) => id.startsWith(local)

/** The shop's tickets. Without the cloud, or before it answers, those that wait here. */
export async function listTickets({ cloud = true }: { cloud?: boolean } = {}): Promise<TicketList> {
  if (cloud === false) return { ok: true, ...waiting() }
  const company = tenantRequestContext()
  const sending = await flushSupportOutbox().catch(() => undefined)
  assertTenantRequestContext(company)
  try {
    if (sending?.failed && isCloudSilent()) throw new Error('Sem comunicação com o Cloud agora.')
    const answer = confirmed(await serverRequest('/api/support/tickets', reading))
    // Read again: what was sent meanwhile waits no longer.
    const { rows, ...counts } = waiting()
    return { ok: true, rows: [...rows, ...listOf(answer.rows).map(ticketRow)], ...counts }
  } catch (error) {
    assertTenantRequestContext(company)
    return { ok: false, offline: true, ...waiting(), error: messageOf(error) }
  }
}

function waiting(): Pick<TicketList, 'rows' | 'pending' | 'leaving'> {
  const all = waitingForSupport()
  const rows = all
    .filter(({ action }) => action === 'create')
    .map(({ id, local_uuid, payload_json, created_at, last_error, refused_at }): TicketRow => {
      const ticket = storedRecord(payload_json)
      return {
        id: local + local_uuid,
        protocol: `OFFLINE-${String(id).padStart(5, '0')}`,
        subject: textOf(ticket.subject) || 'Resposta pendente',
        category: textOf(ticket.category) || 'duvida',
        status: 'queued',
        priority: textOf(ticket.priority) || 'normal',
        last_message_at: created_at,
        message_count: 1,
        queued: true,
        refused: refused_at !== null,
        last_error: last_error ?? '',
        message: textOf(ticket.message),
      }
    })
  return { rows, pending: all.length, leaving: all.filter(({ refused_at }) => refused_at === null).length }
}

const ticketRow = (row: Fields): TicketRow => ({
  id: textOf(row.id),
  protocol: textOf(row.protocol),
  subject: textOf(row.subject),
  category: textOf(row.category),
  status: textOf(row.status),
  priority: textOf(row.priority) || 'normal',
  last_message_at: textOf(row.last_message_at),
  message_count: numberOf(row.message_count),
})

function ticketDetail(answer: CloudRecord): TicketDetail {
  const ticket = recordOf(answer.ticket)
  return {
    ticket: {
      id: textOf(ticket.id),
      protocol: textOf(ticket.protocol),
      subject: textOf(ticket.subject),
      status: textOf(ticket.status),
    },
    messages: listOf(answer.messages).map(message => ({
      id: textOf(message.id),
      author_type: textOf(message.author_type),
      author_name: textOf(message.author_name),
      created_at: textOf(message.created_at),
      message: textOf(message.message),
    })),
  }
}

export async function createTicket(asked: {
  subject?: unknown
  category?: unknown
  priority?: unknown
  message?: unknown
  /** The refused one whose text was put right. */
  corrects?: unknown
}): Promise<CloudRecord | KeptForSupport> {
  const payload = {
    subject: textOf(asked?.subject),
    category: textOf(asked?.category) || 'duvida',
    priority: textOf(asked?.priority) || 'normal',
    message: textOf(asked?.message),
  }
  if (payload.subject.length < 4 || payload.message.length < 10)
    throw new Error('Informe o assunto e explique o problema com mais detalhes.')
  const answer = await sendToSupport({ action: 'create', payload })
  putAwayRefused(textOf(asked.corrects).slice(local.length))
  return answer
}

export async function readTicket({ id }: { id: string | number }): Promise<TicketDetail> {
  const ticket = textOf(id)
  if (isLocal(ticket)) throw new Error('Este chamado está aguardando conexão para ser enviado.')
  return ticketDetail(confirmed(await serverRequest(`/api/support/tickets/${encodeURIComponent(ticket)}`, reading)))
}

export async function replyToTicket({
  id,
  message,
}: {
  id: string | number
  message?: unknown
}): Promise<TicketDetail | KeptForSupport> {
  const text = textOf(message)
  if (!text) throw new Error('Digite a resposta.')
  if (isLocal(textOf(id))) throw new Error('Este chamado está aguardando conexão para ser enviado.')
  const ticket = idOf(id)
  if (!ticket) throw new Error('Chamado não encontrado.')
  const answer = await sendToSupport({ action: 'reply', payload: { message: text }, ticket })
  return 'queued' in answer ? (answer as KeptForSupport) : ticketDetail(answer)
}
