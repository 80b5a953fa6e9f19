import { Failure } from '../frame/failure'

/**
 * The hosting provider may take a busy shop for a robot and answer in place of the cloud. That says nothing about the
 * company's account, and asking on makes it worse.
 */
const possibleStatuses = new Set([200, 403, 415, 429, 503])
const signs =
  /imunify|bot[ -]?protection|access denied by[\s\S]*bot|\bips?\b[\s\S]{0,40} used for automation|browser verification/i

type Answer = { code?: unknown; errorCode?: unknown; error?: unknown; detail?: unknown; message?: unknown }

const protectionCode = 'CLOUD_BOT_PROTECTION'

export function isBotProtection(status: number, body: Answer | null | undefined, text = ''): boolean {
  if (!possibleStatuses.has(status)) return false
  if (body?.code === protectionCode) return true
  // The cloud itself names its refusals.
  if (body?.code || body?.errorCode) return false
  return signs.test([text, body?.error, body?.detail, body?.message].filter(Boolean).join(' '))
}

export const protectionError = (retryAfterMs = 60_000): Failure =>
  new Failure(
    protectionCode,
    'O provedor de hospedagem está verificando a conexão deste computador. Sua conta não foi bloqueada por este aviso. Se esta empresa já estiver salva, use o acesso salvo e confirme o PIN. O PDV continua com os dados locais. Para um primeiro acesso, o provedor de hospedagem precisa liberar a API.',
    { status: 403, retryAfterMs, body: { code: protectionCode, detail: 'Imunify360 bot-protection' } },
  )

const longestMs = 300_000

export function createProtectionGate(clock: () => number = Date.now) {
  let blockedUntil = 0
  return {
    check(): void {
      const left = blockedUntil - clock()
      // More than was ever asked for says that the clock was set back.
      if (left > 0 && left <= longestMs) throw protectionError(left)
    },
    block(ms = 60_000): void {
      blockedUntil = Math.max(blockedUntil, clock() + Math.min(longestMs, Math.max(1000, ms || 60_000)))
    },
    reset(): void {
      blockedUntil = 0
    },
  }
}

/** It concerns the computer's address, not the company: a change of company leaves it closed. */
export const cloudProtectionGate = createProtectionGate()

/** Whether a login failed only because the provider stood in the way, and not because it was refused. */
export function cloudBotProtectionFailure(error: unknown): boolean {
  if (typeof error !== 'object' || error === null) return false
  const failure = error as { code?: unknown; status?: number; body?: Answer & { status?: number }; message?: string }
  const { body } = failure
  if (String(failure.code || body?.code || '').toUpperCase() === protectionCode) return true
  return isBotProtection(Number(failure.status ?? body?.status), body, failure.message)
}
