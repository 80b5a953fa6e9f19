import { emitSyncedDataUpdated } from '../../changes/data-updated'
import { createInFlightGate } from '../../database/caches/in-flight-gate'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { getSetting, setSetting } from '../../frame/settings'
import { assertTenantRequestContext, tenantContextChanged, tenantRequestContext } from '../../frame/tenant-context'
import { saysSomething } from '../../server/answer'
import type { CloudRecord } from '../../server/request'
import { cachedManualPixConfig, cacheManualPixConfig } from '../manual-pix'
import { knownConnections, syncPixPaymentMethod } from '../pix-mode'
import { askPayments, isUnsent, keyRoute, sendMissedDecisions } from './cloud'

const oneAtATime = createInFlightGate()

/**
 * How the company receives PIX is one record, and the cloud holds it: the owner changes it in the portal or at any register.
 * Here lies a copy, so that the till waits for nobody; this brings it up to date. What was decided here and not heard there
 * yet goes first: the cloud knows which decision is the newer one.
 */
export const renewReceiving = (): Promise<CloudRecord> => {
  const context = tenantRequestContext()
  return oneAtATime(JSON.stringify(context), async () => {
    await sendMissedDecisions()
    assertTenantRequestContext(context)
    const answer = await askPayments('/api/integrations/status')
    assertTenantRequestContext(context)
    if (!saysSomething(answer)) throw new Error('O Cloud não informou as formas de pagamento.')
    if (answer.manualPixConfigured && !isKnown(answer)) await renewKey()
    assertTenantRequestContext(context)

    // The till reads its copy alone, so the card terminal must be known there as well.
    setSetting('point_configured_cache', answer.pointConfigured ? 1 : 0)
    // A key that is kept here can be sold with, whether or not the cloud knows it.
    const manualPixConfigured = Boolean(answer.manualPixConfigured) || cachedManualPixConfig().configured
    const pixMode = syncPixPaymentMethod(isUnsent('mode') ? '' : answer.pixMode, { ...answer, manualPixConfigured })
    return { ...answer, manualPixConfigured, pixMode }
  })
}

/** A cloud that counts no versions is asked for the key each time. */
const isKnown = ({ pixVersion }: CloudRecord): boolean =>
  Boolean(pixVersion) && String(pixVersion) === getSetting('pix_version') && cachedManualPixConfig().configured

async function renewKey(): Promise<void> {
  const context = tenantRequestContext()
  try {
    takeOverKey(await askPayments(keyRoute))
  } catch (error) {
    assertTenantRequestContext(context)
    appendRuntimeLog(`Chave PIX do Cloud não aplicada: ${messageOf(error)}`)
  }
}

/** Sells with the cloud's key from now on, unless a newer one waits here to be sent. A wrong one throws its sentence. */
export function takeOverKey(answer: CloudRecord): void {
  if (isUnsent('key') || !answer.configured) return
  cacheManualPixConfig(answer)
  setSetting('pix_version', answer.pixVersion)
}

const standing = () =>
  JSON.stringify([
    getSetting('pix_preferred_mode'),
    getSetting('pix_manual_key'),
    getSetting('point_configured_cache'),
    knownConnections(),
  ])

/** For a till whose screen stays open all day. Without an answer it goes on with what it knows. */
export async function renewReceivingInBackground(): Promise<void> {
  if (!getSetting('auth_token')) return
  const context = tenantRequestContext()
  const before = standing()
  await renewReceiving().catch(() => {})
  if (!tenantContextChanged(context) && standing() !== before)
    emitSyncedDataUpdated({ source: 'pix-receiving', scopes: ['payment-methods'] })
}
