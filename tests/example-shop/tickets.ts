import { defaultCloudUrl } from '../../main/frame/cloud-address'
import { createTicket } from '../../main/support/tickets/tickets'

/** The first one is answered, the second one waits. */
const tickets = [
  {
    subject: 'A impressora corta o cupom no meio',
    category: 'impressao',
    message: 'Desde ontem o papel é cortado antes do total. Já troquei a bobina.',
  },
  {
    subject: 'Como importo a lista do fornecedor?',
    message: 'Recebi uma planilha com 300 produtos e não quero digitar tudo.',
  },
]
const answer = 'Em Equipamentos, escolha "Avançar antes do corte" e imprima um teste, por favor.'

export async function askTheSupport(): Promise<void> {
  for (const [at, ticket] of tickets.entries()) {
    await createTicket(ticket)
    if (at === 0) await fetch(`${defaultCloudUrl()}/support/${encodeURIComponent(answer)}`, { method: 'POST' })
  }
}
