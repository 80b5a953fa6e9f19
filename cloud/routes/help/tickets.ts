/*
 * Keeps a company's support tickets, each with its messages and the request ids already handled.
 * Opening and replying first look for the request's id, so a repeated request gets the ticket as
 * it stands and adds nothing. Messages go in through addAnswer, which also moves the status, and
 * every ticket sent out passes through told.
 */
import { type CompanyRoutes, now, number, Refusal, text } from '../../ask'
import type { Company } from '../../state'

type Message = {
  id: number
  author_type: 'customer' | 'support'
  author_name: string
  created_at: string
  message: string
}

export type Ticket = {
  id: number
  subject: string
  category: string
  priority: string
  status: 'open' | 'answered' | 'closed'
  messages: Message[]
  /** By which a request that comes again is known. */
  uuids: string[]
}

/**
 * Creates the list on first use and hands out the stored array itself, so a push by the caller
 * changes the company.
 */
export const ticketsOf = (company: Company): Ticket[] => {
  company.tickets ??= []
  return company.tickets
}

/**
 * Takes the request ids and the messages out of the ticket, leaving a count and the last date in
 * their place. Ticket 7 gets the protocol SUP-000007.
 */
const told = ({ messages, uuids: _, ...ticket }: Ticket) => ({
  ...ticket,
  protocol: `SUP-${String(ticket.id).padStart(6, '0')}`,
  message_count: messages.length,
  last_message_at: messages.at(-1)?.created_at,
})

const detail = (ticket: Ticket) => ({ ok: true, ticket: told(ticket), messages: ticket.messages })

/**
 * The status follows whoever wrote last, so a customer's reply puts an answered ticket back to
 * open.
 */
function addAnswer(ticket: Ticket, author: Message['author_type'], message: string): void {
  const author_name = author === 'support' ? 'Suporte QuorvoOnline' : 'Loja'
  ticket.messages.push({
    id: ticket.messages.length + 1,
    ...{ author_type: author, author_name, created_at: now(), message },
  })
  ticket.status = author === 'support' ? 'answered' : 'open'
}

function ticketAt(company: Company, id = ''): Ticket {
  const ticket = ticketsOf(company).find(one => one.id === number(id))
  if (!ticket) throw new Refusal(422, 'Este chamado não existe mais.')
  return ticket
}

export const ticketRoutes: CompanyRoutes = {
  'GET /api/support/tickets': ({ company }) => ({
    ok: true,
    rows: ticketsOf(company)
      .map(told)
      .sort((one, other) => ((one.last_message_at ?? '') < (other.last_message_at ?? '') ? 1 : -1)),
  }),
  'POST /api/support/tickets': ({ company, body }) => {
    const tickets = ticketsOf(company)
    const uuid = text(body.clientUuid)
    // An empty id matches nothing, so two requests without one open two tickets.
    const known = tickets.find(({ uuids }) => uuid && uuids.includes(uuid))
    if (known) return detail(known)
    const subject = text(body.subject)
    // Something that a shop can write and the support does not take.
    if (/^teste$/i.test(subject)) throw new Refusal(422, 'Descreva o problema no assunto: "Teste" não abre um chamado.')
    // Ids count up from 1 and stay unique because tickets are only appended here. Removing one
    // would give its successor's number out twice.
    const ticket: Ticket = {
      id: tickets.length + 1,
      subject,
      category: text(body.category),
      priority: text(body.priority),
      status: 'open',
      messages: [],
      uuids: [uuid],
    }
    addAnswer(ticket, 'customer', text(body.message))
    tickets.push(ticket)
    return detail(ticket)
  },
  'GET /api/support/tickets/:id': ({ company, params }) => detail(ticketAt(company, params[0])),
  'POST /api/support/tickets/:id/reply': ({ company, params, body }) => {
    const ticket = ticketAt(company, params[0])
    const uuid = text(body.clientUuid)
    // Comes before the check for a closed ticket: a reply that was stored and is sent again still
    // gets its answer, even if the ticket has been closed since.
    if (uuid && ticket.uuids.includes(uuid)) return detail(ticket)
    if (ticket.status === 'closed') throw new Refusal(422, 'Este chamado já foi encerrado. Abra um novo.')
    ticket.uuids.push(uuid)
    addAnswer(ticket, 'customer', text(body.message))
    return detail(ticket)
  },
}

/** The support at its desk: it answers the newest ticket that waits, or closes the newest one. */
export function playSupport(company: Company, message: string): void {
  // Newest means last opened, not last written in. An open ticket goes before an answered one,
  // however much later that was opened, and this holds for closing too.
  const tickets = ticketsOf(company)
  const ticket =
    tickets.findLast(({ status }) => status === 'open') ?? tickets.findLast(({ status }) => status !== 'closed')
  if (!ticket) throw new Refusal(422, 'No ticket waits.')
  // The exact text "close" is a command and never becomes a message. An empty text sends the stock
  // reply.
  if (message === 'close') ticket.status = 'closed'
  else addAnswer(ticket, 'support', message || 'Olá! Reinicie a impressora e tente de novo, por favor.')
}
