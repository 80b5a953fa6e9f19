/*
 * Puts the codes stored on a support ticket into words for people, and holds the choices and blank
 * values for writing a new one. The category and the state fall back first on the code itself and
 * then on a fixed word, so a ticket never shows an empty label.
 */
import type { TicketRow } from '../../../main/support/tickets/records'

export type { TicketRow }

export const categories = [
  ['duvida', 'Dúvida'],
  ['erro', 'Erro do sistema'],
  ['fiscal', 'Fiscal'],
  ['sincronizacao', 'Sincronização'],
  ['pagamento', 'Pagamento'],
  ['impressao', 'Impressão'],
  ['estoque', 'Estoque e produtos'],
  ['sugestao', 'Sugestão'],
] as const

export const priorities = [
  ['normal', 'Normal'],
  ['high', 'Alta'],
  ['urgent', 'Urgente — operação parada'],
] as const

const states: Record<string, string> = {
  queued: 'aguardando envio',
  open: 'aberto',
  answered: 'respondido',
  closed: 'encerrado',
}

/**
 * A code that is not in the list is shown as it stands, and an empty one reads 'suporte'.
 */
export const categoryText = ({ category }: TicketRow): string =>
  categories.find(([value]) => value === category)?.[1] ?? (category || 'suporte')

/** The support may know states of which this version has not heard. */
export const stateText = ({ status, refused }: TicketRow): string =>
  refused ? 'não recebido' : (states[status] ?? (status || 'aberto'))

/**
 * Without a protocol the id stands in: id '7' reads '#7'.
 */
export const protocolText = ({ protocol, id }: { protocol: string; id: string }): string => protocol || `#${id}`

/** `corrects` names the refused one whose place it takes. */
export const emptyTicket = { subject: '', category: 'duvida', priority: 'normal', message: '', corrects: '' }
export type NewTicket = typeof emptyTicket
