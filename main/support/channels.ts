/*
 * Maps the support channels to their functions in two groups: tickets and their outbox need an
 * operator, while the contact details and the chat are open to anybody.
 */
import { byAnybody, byOperator } from '../access/guards'
import { openSupportChat, refreshPublicSupport } from './contact'
import { flushSupportOutbox } from './outbox'
import { createTicket, listTickets, readTicket, replyToTicket } from './tickets/tickets'

export const supportChannels = {
  ...byOperator({
    'support:tickets:list': listTickets,
    'support:ticket:create': createTicket,
    'support:ticket:detail': readTicket,
    'support:ticket:reply': replyToTicket,
    'support:ticket:flush': flushSupportOutbox,
  }),
  // Whoever cannot even sign in needs the support most.
  ...byAnybody({
    'support:info': () => refreshPublicSupport(),
    'support:open': openSupportChat,
  }),
}
