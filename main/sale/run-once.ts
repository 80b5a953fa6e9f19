import type { Db } from '../database/connection'
import { state } from '../frame/state'

type Pending = { fingerprint: string; outcome: Promise<unknown> }
const pending = new WeakMap<Db, Map<string, Pending>>()

/**
 * A sale that is being stored answers everybody who asks for the same one; another cart under its id is refused. Later
 * repetitions are recognised by the request id that the sale keeps.
 */
export function runOnce<Result>(
  operatorId: unknown,
  payload: unknown,
  create: () => Result | Promise<Result>,
): Promise<Result> {
  const requestId = String((payload as { requestId?: unknown } | null)?.requestId ?? '').trim()
  if (!requestId) return settled(create)
  const running = pending.get(state.db) ?? new Map<string, Pending>()
  pending.set(state.db, running)

  const key = JSON.stringify([operatorId ?? null, requestId])
  const fingerprint = JSON.stringify(payload)
  const same = running.get(key)
  if (same && same.fingerprint !== fingerprint)
    return Promise.reject(
      new Error('Esta venda ainda está sendo gravada. Aguarde a confirmação antes de alterar os itens ou pagamentos.'),
    )
  if (same) return same.outcome as Promise<Result>

  const outcome = settled(create).finally(() => running.delete(key))
  running.set(key, { fingerprint, outcome })
  return outcome
}

async function settled<Result>(create: () => Result | Promise<Result>): Promise<Result> {
  return create()
}
