/*
 * Decides whether a WhatsApp message may leave, and otherwise gives the first reason against it,
 * as a code for the program and a sentence for the user. The shop's own conditions come first, and
 * the server is asked for the company's number once they all hold. Afterwards the conditions are
 * read anew, since they may have changed during the wait.
 */
import { messageOf } from '../../../../main/frame/failure'
import { getSetting } from '../../../../main/frame/settings'
import { assertTenantRequestContext, tenantRequestContext } from '../../../../main/frame/tenant-context'
import { serverRequest } from '../../../../main/server/request'
import { canBeWrittenTo } from '../../../../main/whatsapp/notify-company'
import { hearOfNumber } from '../../../../main/whatsapp/number'

type Refusal = { available: false; reason: string; message: string }

/** Whether WhatsApp can be used, and otherwise why not. */
export type WhatsappCheck = { available: true; connected: true | null; message?: string } | Refusal

const no = (reason: string, message: string): Refusal => ({ available: false, reason, message })

/** What is known without asking anybody. */
export const whatsappStatus = (): WhatsappCheck =>
  getSetting('auth_token')
    ? { available: true, connected: null, message: 'A conexão do WhatsApp é conferida antes de cada envio.' }
    : no('authentication_required', 'Conecte esta empresa ao Cloud antes de usar o WhatsApp.')

export type Sendable = { phone: string; consented: boolean; templateApproved: boolean; isTrue: boolean }

/** The first thing in the shop that stands against a message. */
function obstacleTo({ phone, consented, templateApproved, isTrue }: Sendable): Refusal | undefined {
  // A status with `connected: null` counts as no obstacle; whether the number is there is left to
  // `numberCheck`.
  const status = whatsappStatus()
  if (!status.available) return status
  if (!canBeWrittenTo(phone)) return no('invalid_phone', 'O tutor não possui WhatsApp válido.')
  if (!consented)
    return no('consent_required', 'Registre o consentimento e a categoria desta comunicação antes do envio.')
  if (!templateApproved) return no('template_required', 'Selecione um modelo aprovado para esta comunicação.')
  if (!isTrue) return no('outdated', 'O motivo deste lembrete mudou ou já passou. Gere os lembretes de novo.')
  return undefined
}

/** Whether this message may leave now. While the cloud is asked for its number, the tutor may say no. */
export async function checkSending(read: () => Sendable): Promise<WhatsappCheck> {
  // `read` is called again after the wait, so its caller has to fetch fresh values in it instead
  // of handing back a stored object. Each `??` stops at the first refusal: without consent, for
  // instance, no request goes out at all.
  return obstacleTo(read()) ?? (await numberCheck()) ?? obstacleTo(read()) ?? { available: true, connected: true }
}

async function numberCheck(): Promise<Refusal | undefined> {
  const company = tenantRequestContext()
  try {
    const answer = await serverRequest('/api/whatsapp.php?refresh=1', {
      timeout: 15_000,
      retries: 0,
      cacheTtl: 0,
      priority: 'interactive',
    })
    assertTenantRequestContext(company)
    return hearOfNumber(answer) ? undefined : no('connection_required', 'A integração do WhatsApp não está conectada.')
  } catch (error) {
    // An assertion that fails inside the `try` lands here too; repeating it keeps a change of
    // company from being reported as `cloud_unavailable`.
    assertTenantRequestContext(company)
    return no('cloud_unavailable', `Não foi possível validar o WhatsApp no servidor: ${messageOf(error)}`)
  }
}
