/*
 * Answers the assistant's chat from a fixed list of words, with no language model behind it. A
 * question that contains a listed word becomes a function call, and a call's output becomes one
 * sentence about its rows. Nothing is kept between requests: the last posted item alone decides
 * which of the two steps is due.
 */
import type { Fields } from '../../../common/fields'
import { listOf, textOf } from '../../../common/fields'
import { recordOf, storedRecord } from '../../../common/json'
import { foldSearchText } from '../../../common/text'
import type { CompanyRoutes } from '../../ask'

type Call = { name: string; arguments: (today: string) => Fields }

/** What it would ask the till for, by a word of the question. It knows the four that the window suggests. */
const calls: readonly [word: string, call: Call][] = [
  ['vendi', { name: 'run_report', arguments: today => ({ type: 'best_sellers', dateFrom: today, dateTo: today }) }],
  ['vencidas', { name: 'customer_debts', arguments: () => ({ customerId: 0, status: 'overdue' }) }],
  ['relatorios', { name: 'report_catalog', arguments: () => ({}) }],
  ['parcela', { name: 'help', arguments: () => ({ query: 'receber parcela carnê' }) }],
]

const says = (text: string) => ({ type: 'message', content: [{ type: 'output_text', text }] })

/** One true sentence on what the till has found. */
function sentenceOn(output: unknown): string {
  const found = storedRecord(textOf(output))
  if (found.error) return `Não consegui consultar: ${textOf(found.error)}`
  const { data, title } = found
  // The rows are either the data itself or its "rows" field.
  const rows = listOf(Array.isArray(data) ? data : recordOf(data).rows)
  const [first] = rows
  // Only a null or missing field passes on to the next one. An empty product_name ends the search,
  // and the sentence then leaves the name out.
  const name = textOf(first?.product_name ?? first?.customer_name ?? first?.name ?? first?.title)
  return rows.length
    ? `${textOf(title)}: ${rows.length} resultado(s)${name && `, a começar por ${name}`}. Confira abaixo.`
    : `${textOf(title)}: nada encontrado neste período.`
}

function answer(items: Fields[], today: string): Fields[] {
  const last = items.at(-1) ?? {}
  if (last.type === 'function_call_output') return [says(sentenceOn(last.output))]
  const question = foldSearchText(last.content)
  // The first listed word wins, not the first in the question: with both "parcela" and "vendi" the
  // best sellers are asked for. Words in the list must be spelt as foldSearchText leaves them, or
  // they never match.
  const call = calls.find(([word]) => question.includes(word))?.[1]
  if (!call) return [says('Posso consultar vendas, dívidas, relatórios e explicar como usar o PDV.')]
  return [
    {
      type: 'function_call',
      call_id: `call-${items.length}`,
      name: call.name,
      arguments: JSON.stringify(call.arguments(today)),
    },
  ]
}

export const assistantRoutes: CompanyRoutes = {
  'GET /api/assistant469.php': ({ company }) => ({ ok: true, enabled: !company.assistantOff, configured: true }),
  'POST /api/assistant469.php': ({ body }) => ({
    ok: true,
    output: answer(listOf(body.items), textOf(recordOf(body.context).today)),
  }),
}
