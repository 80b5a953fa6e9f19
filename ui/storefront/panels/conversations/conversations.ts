import { type Fields, listOf, textOf } from '../../../../common/fields'

/** What one customer and the store wrote to each other, the newest message last. */
export type Thread = { phone: string; name: string; messages: Fields[] }

/** By phone, in the order in which the newest messages come. */
export function threadsOf(all: readonly Fields[]): Thread[] {
  const threads = new Map<string, Thread>()
  for (const message of all) {
    const phone = textOf(message.phone)
    const { name, messages } = threads.get(phone) ?? { name: '', messages: [] }
    // The store's own answers carry no name.
    threads.set(phone, { phone, name: name || textOf(message.name), messages: [message, ...messages] })
  }
  return [...threads.values()].map(thread => ({ ...thread, name: thread.name || thread.phone }))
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
