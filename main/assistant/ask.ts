/*
 * Takes one question from the logged person, lets the model look things up in rounds, and returns
 * its text with the cards gathered on the way. The scope taken at the start is asserted around
 * each request and before the turn is kept, so an answer cannot reach whoever logged in meanwhile.
 */
import { type Fields, listOf, textOf } from '../../common/fields'
import { businessDate } from '../frame/clock'
import { serverRequest } from '../server/request'
import { conversationOf, keepTurn } from './conversations'
import { answerCall } from './run-tool'
import { type AssistantScope, assertScope, currentScope, scopeKey } from './scope'
import type { AssistantCard } from './tools/tool'

export type AssistantAnswer = { conversationId: string; text: string; cards: AssistantCard[] }

const longestQuestion = 3000
const mostRounds = 6
const mostCalls = 8
const mostMs = 100_000

const busy = new Set<string>()

/** One question at a time for each person. What fails leaves the conversation as it was. */
export async function askAssistant({ message, conversationId }: Fields): Promise<AssistantAnswer> {
  const scope = currentScope()
  const key = scopeKey(scope)
  const question = textOf(message)
  if (!question || question.length > longestQuestion) throw new Error('Escreva uma pergunta com até 3.000 caracteres.')
  // No await stands between this test and the add, so two questions of one person cannot both get
  // through.
  if (busy.has(key)) throw new Error('Aguarde a resposta anterior.')
  busy.add(key)
  try {
    const conversation = conversationOf(conversationId, key)
    // A new array is passed because converse appends calls and results to it; the conversation's
    // own items stay untouched.
    const { text, cards } = await converse([...conversation.items, { role: 'user', content: question }], scope)
    assertScope(scope)
    keepTurn(conversation, question, text)
    return { conversationId: conversation.id, text, cards }
  } finally {
    busy.delete(key)
  }
}

/** The model answers, or asks for something to be looked up first; then it is asked again with what was found. */
async function converse(items: Fields[], scope: AssistantScope): Promise<Omit<AssistantAnswer, 'conversationId'>> {
  const cards: AssistantCard[] = []
  const started = Date.now()
  let calls = 0
  for (let round = 0; round < mostRounds; round++) {
    // Checked only between rounds: one that starts at 99 s may still use its 42 s timeout.
    if (Date.now() - started > mostMs) throw new Error('A consulta demorou. Divida o pedido em partes menores.')
    const output = await askModel(items, scope)
    // The model's calls go back to it ahead of their results, which are matched by call_id.
    items.push(...output)
    const asked = output.filter(({ type }) => type === 'function_call')
    if (!asked.length) {
      const text = textIn(output)
      // An answer with neither calls nor text leaves the loop and ends in the error below, as does
      // a sixth round that still asks.
      if (!text) break
      return { text, cards }
    }
    for (const call of asked) {
      // Counted over all rounds, and before the call runs: with 5 calls in one round and 4 in the
      // next, the ninth throws.
      if (++calls > mostCalls) throw new Error('Muitas consultas em uma pergunta. Divida o pedido.')
      const { card, output: found } = await answerCall(call, scope)
      if (card) cards.push(card)
      items.push({ type: 'function_call_output', call_id: call.call_id, output: found })
    }
  }
  throw new Error('Não foi possível concluir a resposta. Faça uma pergunta mais específica.')
}

async function askModel(items: readonly Fields[], scope: AssistantScope): Promise<Fields[]> {
  assertScope(scope)
  const answer = await serverRequest('/api/assistant469.php', {
    method: 'POST',
    body: { items, context: { today: businessDate() } },
    timeout: 42_000,
    retries: 0,
    cacheTtl: 0,
    apart: true,
  })
  // The operator may have changed during the request.
  assertScope(scope)
  if (answer.ok !== true || !Array.isArray(answer.output)) throw new Error('A IA não retornou uma resposta válida.')
  return listOf(answer.output)
}

const textIn = (output: readonly Fields[]): string =>
  output
    .filter(({ type }) => type === 'message')
    .flatMap(({ content }) => listOf(content))
    .filter(({ type }) => type === 'output_text')
    .map(({ text }) => textOf(text))
    .join('\n')
    .trim()
