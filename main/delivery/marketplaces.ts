import { type Fields, textOf } from '../../common/fields'
import { recordOf } from '../../common/json'
import { currentOperatorHas, currentOperatorIsOwnerAdmin } from '../access/rights'
import { mayHaveArrived } from '../server/outcome'
import { serverRequest } from '../server/request'
import { askStore, rowsOf } from './answers'

/* iFood and 99Food, which only the cloud talks to, and the orders of all channels. */

const reads = ['status', 'orders', 'finance', 'tracking', 'quotes', 'cancel-reasons', 'widget', 'requests'] as const
const writes = ['command', 'request-response'] as const
export type MarketplaceRoute = (typeof reads)[number] | (typeof writes)[number]

/** Somebody looks at these lists: what is sent in the background must not keep them from saying that they are old. */
const watched = { priority: 'realtime' } as const

/** What whoever sells does with an order there. Any other command costs money or gives it back. */
const everydayActions = ['accept', 'prepare', 'ready', 'dispatch'] as const

const isOneOf = (names: readonly string[], name: string) => names.includes(name)

/** Named fields as texts; what is missing isn't asked for. */
const query = (data: Fields, names: readonly string[]) =>
  new URLSearchParams(
    names.flatMap(name => (data[name] === undefined || data[name] === null ? [] : [[name, String(data[name])]])),
  )

type Asked = { route: MarketplaceRoute; data?: Fields }

export async function askMarketplace({ route: named, data }: Asked): Promise<Fields> {
  // Read once, as texts: what the cloud gets is what the right was asked for.
  const route = textOf(named)
  const asked = recordOf(data)
  const action = textOf(asked.action)
  const sends = isOneOf(writes, route)
  if (!sends && !isOneOf(reads, route)) throw new Error('Consulta inválida.')
  assertMarketplaceRight(route, action)

  const path = `/api/delivery430/${route}`
  const once = { timeout: 25_000, retries: 0, cacheTtl: 0 }
  if (sends) {
    const body = route === 'command' ? { ...asked, action } : asked
    return serverRequest(path, { ...once, method: 'POST', body, priority: 'interactive' }).catch(unanswered)
  }
  const filters = query(asked, ['provider', 'from', 'to', 'kind', 'page', 'id']).toString()
  const answer = await serverRequest(path + (filters && `?${filters}`), { ...once, ...watched })
  return route === 'orders' || route === 'requests' ? withList(answer) : answer
}

/** Half an answer must not empty the list that somebody works with. */
function withList(answer: Fields): Fields {
  rowsOf(answer)
  return answer
}

/** After a lost answer nobody knows what the marketplace did: whoever asked looks before repeating it. */
function unanswered(error: unknown): Fields {
  if (!mayHaveArrived(error)) throw error
  return { unanswered: true, message: 'O canal não confirmou. Confira a situação do pedido antes de repetir.' }
}

function assertMarketplaceRight(route: string, action: string): void {
  if (currentOperatorIsOwnerAdmin()) return
  if (route === 'finance' && !currentOperatorHas('reports'))
    throw new Error('Sem permissão para consultar o financeiro.')
  if (route === 'command' && !isOneOf(everydayActions, action))
    throw new Error('Somente o administrador pode executar esta ação.')
  if (route === 'requests' || route === 'request-response')
    throw new Error('Somente o administrador pode revisar cancelamentos e reembolsos.')
}

/** Totals are for those who may see reports, whoever asks for them. */
export async function ordersOverview(filters?: Fields): Promise<Fields> {
  const asked = recordOf(filters)
  const report = asked.report && currentOperatorHas('reports') ? '1' : '0'
  const named = query(asked, ['channel', 'from', 'to', 'status', 'search', 'page'])
  named.set('report', report)
  return withList(await askStore(`channels428?${named}`, { timeout: 8000, ...watched }))
}
