/** What the states of everything in a pet shop are called, on screens and on paper. */
const labels: Readonly<Record<string, string>> = {
  active: 'Ativo',
  inactive: 'Inativo',
  scheduled: 'Agendado',
  confirmed: 'Confirmado',
  checked_in: 'Recepcionado',
  in_service: 'Em atendimento',
  pickup_ready: 'Pronto para retirada',
  completed: 'Concluído',
  cancelled: 'Cancelado',
  no_show: 'Não compareceu',
  reserved: 'Reservada',
  in_stay: 'Hospedado',
  checked_out: 'Finalizada',
  draft: 'Rascunho',
  signed: 'Assinado',
  issued: 'Emitida',
  pending: 'Pendente',
  sent: 'Enviada',
  delivered: 'Entregue',
  read: 'Lida',
  blocked: 'Bloqueada',
  failed: 'Falhou',
  overdue: 'Vencida',
  pending_integration: 'Integração pendente',
}

/** An unknown state is shown as it is stored. */
export const petStatusLabel = (status: string | null | undefined): string =>
  status ? (Object.hasOwn(labels, status) ? labels[status]! : status) : '—'

/** Why nothing new is booked for a pet that comes no more. */
export const inactivePet = 'Este pet está inativo.'
