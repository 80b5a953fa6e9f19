import { textOf } from '../../../common/fields'
import { normalizePixProvider, type PixWay } from '../../../common/selling/pix-providers'
import { now } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { getSetting } from '../../frame/settings'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { answerText } from '../../server/answer'
import { whileSomebodyWaits } from '../../server/patience'
import type { CloudRecord } from '../../server/request'
import { cachedManualPixConfig, cacheManualPixConfig, type ManualPixConfig } from '../manual-pix'
import { isPixAvailable, syncPixPaymentMethod } from '../pix-mode'
import { askPayments, isUnsent, keyRoute, sendDecision, sendMissedDecisions } from './cloud'
import { takeOverKey } from './receiving'

/** The shop's own key as the cloud holds it, or as it is kept here: one of the two is enough to sell with. */
export async function readPixKey(): Promise<CloudRecord> {
  let answer: CloudRecord
  try {
    await sendMissedDecisions()
    answer = await askPayments(keyRoute)
  } catch (error) {
    const kept = cachedManualPixConfig()
    if (!kept.configured) throw error
    return { ...kept, warning: 'Servidor indisponível; usando a chave com formato validado salva neste computador.' }
  }
  let validationError = answerText(answer.validationError)
  if (answer.configured && !isUnsent('key'))
    try {
      takeOverKey(answer)
      syncPixPaymentMethod('', { manualPixConfigured: true })
      return { ...answer, ...cachedManualPixConfig() }
    } catch (error) {
      validationError = messageOf(error)
    }
  const kept = cachedManualPixConfig()
  if (!kept.configured) return { ...answer, configured: false, ...(validationError && { validationError }) }
  return { ...kept, warning: validationError || 'Usando a chave com formato validado salva neste computador.' }
}

type PixKeyForm = { pixKey?: unknown; keyType?: unknown; merchantName?: unknown; city?: unknown }

/** A key with a fault is refused before anything is stored; a good one is sold with at once, cloud or not. */
export async function savePixKey({ pixKey, keyType, merchantName, city }: PixKeyForm): Promise<CloudRecord> {
  const stored = cacheManualPixConfig({
    pixKey,
    keyType,
    // Whoever pays reads them: left empty, they are the shop's own.
    merchantName: textOf(merchantName) || getSetting('company_name'),
    city: textOf(city) || getSetting('company_city'),
    savedAt: now(),
  })
  syncPixPaymentMethod('', { manualPixConfigured: true })
  const answer = await told('key', 'Chave salva neste computador. A sincronização com o site falhou: ')
  return { ...answer, ...stored }
}

const refusals: Record<PixWay, string> = {
  mercado_pago: 'Salve e teste as credenciais do Mercado Pago antes de ativar o PIX Checkout.',
  pagbank: 'Salve e teste o token do PagBank antes de ativar o PIX automático.',
  stone: 'Salve e teste as credenciais Stone antes de ativar o PIX automático.',
  manual: 'Salve e valide a chave Pix antes de ativá-la.',
}

/** Where the shop's PIX money goes from the next charge on. */
export async function savePixMode({ mode }: { mode?: unknown }): Promise<CloudRecord> {
  const wanted = normalizePixProvider(mode)
  if (wanted === 'none') throw new Error('Selecione Mercado Pago, PagBank, Stone ou PIX por chave.')
  if (!isPixAvailable(wanted)) throw new Error(refusals[wanted])
  syncPixPaymentMethod(wanted)
  const answer = await told('mode', 'Preferência salva neste computador. A sincronização com o site falhou: ')
  return { ...answer, pixMode: syncPixPaymentMethod() }
}

/** What is stored here holds in any case; when the cloud does not know it yet, the answer says so. */
async function told(what: 'key' | 'mode', failed: string): Promise<CloudRecord> {
  const context = tenantRequestContext()
  try {
    return { ...(await sendDecision(what)), synced: true, warning: '' }
  } catch (error) {
    assertTenantRequestContext(context)
    return { ok: true, synced: false, savedLocally: true, warning: failed + messageOf(error) }
  }
}

/** The key that booklets are printed with: the newest that can be had without making anybody wait. */
export async function creditBookletManualPixConfig(): Promise<ManualPixConfig> {
  if (getSetting('auth_token')) {
    const newest = askPayments(keyRoute, { timeout: 12_000, priority: 'background' }).then(takeOverKey)
    // Without an answer, or with a late one, the key that is kept here serves as well.
    await whileSomebodyWaits(newest.catch(() => {}))
  }
  syncPixPaymentMethod()
  return cachedManualPixConfig()
}
