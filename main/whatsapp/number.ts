import { type Fields, isSet, textOf } from '../../common/fields'
import { recordOf } from '../../common/json'
import { getSetting, setSetting } from '../frame/settings'
import { assertTenantRequestContext, tenantRequestContext } from '../frame/tenant-context'
import { serverRequest } from '../server/request'

/** "never" was not connected in its life: a shop without a number of its own writes its messages by hand. */
type Standing = 'used' | 'unused' | 'never'

const isOff = (value: unknown): boolean => value !== undefined && value !== null && !isSet(value)

function standingOf(number: Fields): { open: boolean; standing: Standing | undefined } {
  const connection = textOf(number.connectionStatus ?? number.connection_status).toLowerCase()
  const open = connection === 'open' && !isOff(number.enabled)
  if (open) return { open, standing: 'used' }
  const last = number.lastConnectedAt ?? number.last_connected_at
  if (connection && last !== undefined && !textOf(last)) return { open, standing: 'never' }
  if (isOff(number.configured) || isOff(number.enabled)) return { open, standing: 'unused' }
  // What an answer leaves out says nothing.
  return { open, standing: connection ? 'used' : undefined }
}

/** Takes over what an answer of the cloud says of the company's number; whether it can send right now. */
export function hearOfNumber(answer: Fields): boolean {
  const { open, standing } = standingOf(recordOf(answer.status ?? answer))
  if (standing) setSetting('company_whatsapp_standing', standing)
  return open
}

/** Whether a message may wait for the number. Until the cloud has said anything of it, it may. */
export const numberIsUsed = (): boolean => !['never', 'unused'].includes(getSetting('company_whatsapp_standing'))

export const wasNeverConnected = (): boolean => getSetting('company_whatsapp_standing') === 'never'

/** Asks whether the number can send right now. */
export async function askForNumber(): Promise<boolean> {
  const company = tenantRequestContext()
  const answer = await serverRequest('/api/whatsapp.php', {
    timeout: 12_000,
    retries: 0,
    cacheTtl: 0,
    priority: 'background',
  })
  assertTenantRequestContext(company)
  return hearOfNumber(answer)
}

/** The owner may connect or suspend it at another computer. */
export const keepNumberKnown = async (): Promise<void> => {
  if (getSetting('auth_token')) await askForNumber()
}
