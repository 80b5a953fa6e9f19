/*
 * Gives tests a small client for each computer. Every request carries the company's session token
 * and the computer's fingerprint, by which the cloud tells the Host from the till.
 */
import { type Cloud, startCloud } from './server'
import type { Json } from './state'

/** Speaks to the cloud as one computer of a company would; for tests. */
export function computer(cloud: Cloud, token: string, fingerprint: string) {
  // The fingerprint goes into the body here and into the query for a GET, which has no body.
  // Fields of the body come later and would override it.
  async function send(method: string, route: string, body?: Json): Promise<Json> {
    const response = await fetch(cloud.url + route, {
      method,
      headers: { authorization: `Bearer ${token}`, 'content-type': 'application/json' },
      body: body && JSON.stringify({ fingerprint, ...body }),
    })
    const answer = (await response.json()) as Json
    // A refusal becomes an error with its status and body, so tests can match on 403.
    if (!response.ok) throw Object.assign(new Error(String(answer.error)), { status: response.status, body: answer })
    return answer
  }
  return {
    get: (route: string, query: Record<string, string> = {}) =>
      send('GET', `${route}?${new URLSearchParams({ fingerprint, ...query })}`),
    post: (route: string, body: Json = {}) => send('POST', route, body),
  }
}

/** A company's Host and a till beside it; for tests. */
export async function twoComputers(options?: Parameters<typeof startCloud>[0]) {
  const cloud = await startCloud(options)
  const company = cloud.addCompany()
  const [host, till] = ['host', 'till'].map(name => computer(cloud, cloud.openSession(company), name)) as [
    ReturnType<typeof computer>,
    ReturnType<typeof computer>,
  ]
  // The company's first known computer becomes its Host, so these two must run one after the
  // other.
  await host.post('/api/devices/register', { name: 'Escritório', claimInitialHost: true })
  await till.post('/api/devices/register', { name: 'Caixa 2' })
  return { cloud, company, host, till }
}
