import { randomUUID } from 'node:crypto'
import { isWithin } from '../../common/dates'

export type Said = { role: 'user' | 'assistant'; content: string }
type Conversation = { id: string; scope: string; items: Said[]; updatedAt: number }

const keptMs = 30 * 60 * 1000
const keptItems = 8
const longestAnswer = 12_000

/** In memory alone. What was looked up is never kept: each question reads what holds now. */
const conversations = new Map<string, Conversation>()

/** The conversation that somebody goes on with, or a new one. Those of others are forgotten. */
export function conversationOf(id: unknown, scope: string): Conversation {
  for (const [known, conversation] of conversations)
    if (conversation.scope !== scope || !isWithin(conversation.updatedAt, keptMs)) conversations.delete(known)
  return conversations.get(String(id)) ?? { id: randomUUID(), scope, items: [], updatedAt: Date.now() }
}

export function keepTurn({ id, scope, items }: Conversation, question: string, answer: string): void {
  const turn: Said[] = [
    { role: 'user', content: question },
    { role: 'assistant', content: answer.slice(0, longestAnswer) },
  ]
  conversations.set(id, { id, scope, items: [...items, ...turn].slice(-keptItems), updatedAt: Date.now() })
}

export function forgetConversation(id: unknown, scope: string): void {
  if (conversations.get(String(id))?.scope === scope) conversations.delete(String(id))
}

export const forgetConversations = (): void => conversations.clear()
