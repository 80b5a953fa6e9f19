/*
 * Finds out how the support is reached and opens a WhatsApp chat with it. The details live in the
 * settings: `refreshPublicSupport` answers from them while they are fresh, and otherwise asks the
 * cloud, has its branding stored and reads them again. `openSupportChat` builds on that and needs
 * a usable number.
 */
import { isWithin } from '../../common/dates'
import { textOf } from '../../common/fields'
import { normalizeBrazilPhone } from '../../common/text'
import { syncRemoteBranding } from '../company/record/receive'
import { openContactWhatsApp } from '../customers/contact'
import { audit } from '../frame/audit'
import { now } from '../frame/clock'
import { defaultCloudUrl, normalizeCloudBaseUrl } from '../frame/cloud-address'
import { messageOf } from '../frame/failure'
import { appendRuntimeLog } from '../frame/runtime-log'
import { getSetting, setSetting } from '../frame/settings'
import { state } from '../frame/state'
import { probeCloudBase } from '../server/session'

const freshMs = 300_000

/** The number as a chat needs it; empty for what is none in Brazil. */
export function normalizedSupportWhatsApp(text: unknown): string {
  const number = normalizeBrazilPhone(text)
  // That is 55 and 10 or 11 digits more: 5511987654321 passes, and the same number without its 55
  // doesn't.
  return /^55\d{10,11}$/.test(number) ? number : ''
}

const localSupportInfo = () => ({
  whatsapp: getSetting('support_whatsapp').trim(),
  email: getSetting('support_email').trim(),
  message: getSetting('support_message').trim() || 'Olá, preciso de suporte sobre o QuorvoOnline.',
  hours: getSetting('support_hours').trim(),
})

/** How the support is reached, as the cloud last published it. It is asked again after five minutes. */
export async function refreshPublicSupport(force = false) {
  const known = localSupportInfo()
  const whatsapp = normalizedSupportWhatsApp(known.whatsapp)
  const isFresh = isWithin(Date.parse(getSetting('support_cloud_checked_at')), freshMs)
  // A recent check counts only together with a usable number. Without one the cloud is asked each
  // time.
  if (!force && whatsapp && isFresh) return { ...known, whatsapp, source: 'cache' as const }
  const base = normalizeCloudBaseUrl(getSetting('api_url') || defaultCloudUrl())
  try {
    if (base) {
      // Fails when another company was opened meanwhile.
      syncRemoteBranding(await probeCloudBase(base, 10_000))
      // Set only after the branding was taken over. A failed attempt leaves the old time, so the
      // next call asks again.
      setSetting('support_cloud_checked_at', now())
    }
  } catch (error) {
    // A failure is only logged, and the caller gets what is stored.
    appendRuntimeLog(`Suporte do Cloud indisponível; usando cache local: ${messageOf(error)}`)
  }
  const told = localSupportInfo()
  return { ...told, whatsapp: normalizedSupportWhatsApp(told.whatsapp), source: 'cloud' as const }
}

export async function openSupportChat() {
  const { whatsapp, message, source } = await refreshPublicSupport()
  if (!whatsapp)
    throw new Error('Não foi possível carregar o WhatsApp de suporte do Cloud. Confira a internet e tente novamente.')
  await openContactWhatsApp({ phone: whatsapp, message })
  // The chat is open to people who aren't signed in, and the audit entry needs an operator's id.
  if (state.currentOperator) audit(state.currentOperator.id, 'support.whatsapp_opened', { source: textOf(source) })
  return { ok: true as const, whatsapp }
}
