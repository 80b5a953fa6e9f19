import type { Cloud } from './server'
import type { Json } from './state'

/** Speaks to the cloud as one computer of a company would; for tests. */
export function computer(cloud: Cloud, token: string, fingerprint: string) {
  async function send(method: string, route: string, body?: Json): Promise<Json> {
    const response = await fetch(cloud.url + route, {
      method,
      headers: { authorization: `Bearer ${token}`, 'content-type': 'application/json' },
      body: body && JSON.stringify({ fingerprint, ...body }),
    })
    const answer = (await response.json()) as Json
    if (!response.ok) throw Object.assign(new Error(String(answer.error)), { status: response.status, body: answer })
    return answer
  }
  return {
    get: (route: string, query: Record<string, string> = {}) =>
      send('GET', `${route}?${new URLSearchParams({ fingerprint, ...query })}`),
    post: (route: string, body: Json = {}) => send('POST', route, body),
  }
}
