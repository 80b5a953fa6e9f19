import { type Fields, listOf, textOf } from '../../../../common/fields'

/** What one customer and the store wrote to each other, the newest message last. */
export type Thread = { phone: string; name: string; messages: Fields[] }

/** By phone, in the order in which the newest messages come. */
export function threadsOf(messages: readonly Fields[]): Thread[] {
  const threads = new Map<string, Thread>()
  for (const message of messages) {
    const phone = textOf(message.phone)
    const thread = threads.get(phone) ?? { phone, name: textOf(message.name) || phone, messages: [] }
    threads.set(phone, { ...thread, messages: [message, ...thread.messages] })
  }
  return [...threads.values()]
}

/** Everything that came from customers. */
export const contactsIn = ({ rows, messages }: Fields): Set<string> =>
  new Set([
    ...listOf(rows).map(({ id }) => `i${id}`),
    ...listOf(messages)
      .filter(({ sender }) => sender === 'customer')
      .map(({ id }) => `m${id}`),
  ])

export const requestGreeting = ({ id, customer_name }: Fields): string =>
  `Olá, ${textOf(customer_name)}! 🛍️ Vamos conversar sobre sua solicitação #${textOf(id)} do catálogo?`
