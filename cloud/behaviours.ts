import type { ServerResponse } from 'node:http'
import { setTimeout as wait } from 'node:timers/promises'
import type { Json } from './state'

/** How a route is to misbehave. */
export type Behaviour = {
  /** The work is done at once, the answer comes this many milliseconds later. */
  late?: number
  /** Answered in place of any work, with `body` and `headers`. */
  status?: number
  body?: object
  headers?: Record<string, string>
  /**
   * - "html": a web page in place of the work; "rubbish": neither JSON nor a page; "cut": the connection just ends.
   * - "lost": the work is done, then the connection ends; "half": it ends in the middle of the answer.
   * - "failed": a charge is made, and the answer names it but says that it failed.
   */
  as?: 'html' | 'rubbish' | 'cut' | 'lost' | 'half' | 'failed'
  /** Fields laid over the true answer. */
  fields?: Json
  /** The work is done two times, as when a request arrives twice; the second answer is sent. */
  twice?: boolean
  /** For one computer alone, by its fingerprint or its id. */
  from?: string
  /** In one form of the address alone: "/api/x" (rewrite) or "/api/index.php?route=%2Fx" (direct). */
  form?: 'rewrite' | 'direct'
  once?: boolean
}
/** "*" is every route. */
export type Rule = { route: string; behaviour: Behaviour }
export type Result = { status: number; body: object }

type Asked = { route: string; form: string /** The names of the computer that asks. */; from: readonly string[] }

export function takeBehaviour(rules: Rule[], { route, form, from }: Asked): Behaviour {
  const index = rules.findIndex(
    ({ route: wanted, behaviour }) =>
      ['*', route].includes(wanted) &&
      (behaviour.form ?? form) === form &&
      (behaviour.from === undefined || from.includes(behaviour.from)),
  )
  if (index < 0) return {}
  const { behaviour } = rules[index]!
  if (behaviour.once) rules.splice(index, 1)
  return behaviour
}

export async function respond(
  { late, status, body, headers = {}, as, fields, twice }: Behaviour,
  response: ServerResponse,
  signal: AbortSignal,
  work: () => Promise<Result>,
): Promise<void> {
  const idle = status !== undefined || as === 'html' || as === 'rubbish' || as === 'cut'
  if (twice && !idle) await work()
  let result = idle ? { status: status ?? 200, body: body ?? {} } : await work()
  if (as === 'failed') {
    const { paymentId } = result.body as Json
    result = { status: 502, body: { ok: false, error: 'O provedor não devolveu o documento.', paymentId } }
  }
  if (late) await wait(late, undefined, { signal })
  if (as === 'cut' || as === 'lost') {
    response.destroy()
    return
  }

  let text = JSON.stringify(fields ? { ...result.body, ...fields } : result.body)
  if (as === 'html') text = '<!doctype html><title>Manutenção</title>'
  if (as === 'rubbish') text = 'ok=tru'
  response.writeHead(result.status, {
    'content-type': `${as === 'html' ? 'text/html' : 'application/json'}; charset=utf-8`,
    'content-length': Buffer.byteLength(text),
    // Its clock is the one that a test has set.
    date: new Date().toUTCString(),
    ...headers,
  })
  if (as === 'half') response.write(text.slice(0, text.length / 2), () => response.destroy())
  else response.end(text)
}
