import { now } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { getSetting, setSetting } from '../../frame/settings'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { emitPdvNotification } from '../../notifications/notify'
import { answerText } from '../../server/answer'
import { forgetCloudAnswers } from '../../server/memory'
import { isRefused } from '../../server/outcome'
import { type CloudRecord, type CloudRequest, serverRequest } from '../../server/request'
import { cachedManualPixConfig } from '../manual-pix'

/** How often the cloud was told how the shop is paid: what it was asked before that is answered with old news. */
let told = 0

/** What the cloud holds now. The shop's money follows the answer, so neither a remembered nor an overtaken one will do. */
export async function askPayments(path: string, options: CloudRequest = {}): Promise<CloudRecord> {
  for (;;) {
    const before = told
    const answer = await serverRequest(path, {
      timeout: 9000,
      retries: 0,
      priority: 'interactive',
      cacheTtl: 0,
      requireFresh: true,
      ...options,
    })
    if (before === told) return answer
  }
}

export async function tellPayments(path: string, options: CloudRequest): Promise<CloudRecord> {
  try {
    return await serverRequest(path, { method: 'POST', ...options })
  } finally {
    told++
    forgetCloudAnswers()
  }
}

export const keyRoute = '/api/integrations/pix-manual'

/** What the till decides by itself, without waiting for the cloud, and the cloud must hear of. */
const decisions = {
  key: {
    name: 'Chave PIX',
    route: keyRoute,
    unsent: 'pix_key_unsent',
    body() {
      const { pixKey, keyType, merchantName, city } = cachedManualPixConfig()
      return { pixKey, keyType, merchantName, city }
    },
  },
  mode: {
    name: 'Forma de receber PIX',
    route: '/api/integrations/pix-preference',
    unsent: 'pix_mode_unsent',
    body() {
      const mode = getSetting('pix_preferred_mode')
      return { mode: mode === 'mercado_pago' ? 'mercadopago' : mode }
    },
  },
} as const
type Decision = keyof typeof decisions

export const isUnsent = (what: Decision): boolean => !['', '0'].includes(getSetting(decisions[what].unsent))

/** The owner has just decided: until the cloud has heard, what it holds is older than what stands here. */
export async function sendDecision(what: Decision): Promise<CloudRecord> {
  setSetting(decisions[what].unsent, now())
  return send(what)
}

async function send(what: Decision): Promise<CloudRecord> {
  const { route, unsent, body } = decisions[what]
  const context = tenantRequestContext()
  const decidedAt = getSetting(unsent)
  // Told as an age, because a shop's clock may be wrong.
  const agoMs = Math.max(0, Date.now() - (Date.parse(decidedAt) || Date.now()))
  const answer = await tellPayments(route, { body: { ...body(), agoMs }, timeout: 9000 }).catch(error => {
    assertTenantRequestContext(context)
    // Another one may have been made in the meantime.
    if (isRefused(error) && getSetting(unsent) === decidedAt) giveUp(what, error)
    throw error
  })
  if (answer.ok === false)
    throw new Error(answerText(answer.error) || answerText(answer.message) || 'O Cloud não confirmou a gravação.')
  assertTenantRequestContext(context)
  if (getSetting(unsent) === decidedAt) setSetting(unsent, 0)
  return answer
}

/** It would never be taken, and as long as it waited, nothing that the owner decides elsewhere would reach this till. */
function giveUp(what: Decision, refusal: unknown): void {
  const { name, unsent } = decisions[what]
  setSetting(unsent, 0)
  // What the cloud holds is unheard of here, whatever its version was.
  setSetting('pix_version', '')
  emitPdvNotification({
    title: 'Alteração recusada pelo servidor',
    body: `${name}: ${messageOf(refusal)}`,
    type: 'error',
  })
}

/** The cloud may answer again: it hears now what it missed. */
export async function sendMissedDecisions(): Promise<void> {
  const context = tenantRequestContext()
  for (const what of ['key', 'mode'] as const) {
    if (!isUnsent(what)) continue
    await send(what).catch(error => appendRuntimeLog(`PIX ainda não enviado ao Cloud: ${messageOf(error)}`))
    assertTenantRequestContext(context)
  }
}
