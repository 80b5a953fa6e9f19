import { textOf } from '../../common/fields'
import { normalizeBrazilPhone } from '../../common/text'
import { state } from '../frame/state'
import { repairWhatsappUnicode } from '../whatsapp/message-text'

/* Messages that a person sends: their own program opens with everything written. */

type WhatsAppMessage = { phone?: unknown; message?: unknown }

/** The address that opens a chat with a number of anybody's, the message ready to be sent. */
export function whatsAppLink({ phone, message }: WhatsAppMessage): string {
  const number = normalizeBrazilPhone(phone)
  if (number.length < 12) throw new Error('Informe um WhatsApp válido com DDD.')
  const text = repairWhatsappUnicode(textOf(message) || 'Olá!').trim()
  return `https://wa.me/${number}?text=${encodeURIComponent(text)}`
}

export async function openContactWhatsApp(message: WhatsAppMessage): Promise<{ ok: true }> {
  await state.desktop.openAddress(whatsAppLink(message))
  return { ok: true }
}

export async function openContactEmail({
  email,
  subject,
  body,
}: {
  email?: unknown
  subject?: unknown
  body?: unknown
}): Promise<{ ok: true }> {
  const address = textOf(email)
  if (!/^[^\s@]+@[^\s@.]+(\.[^\s@.]+)+$/.test(address)) throw new Error('Informe um e-mail válido.')
  const [to, about, text] = [address, textOf(subject), textOf(body)].map(encodeURIComponent)
  await state.desktop.openAddress(`mailto:${to}?subject=${about}&body=${text}`)
  return { ok: true }
}
