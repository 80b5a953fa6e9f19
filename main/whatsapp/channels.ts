/*
 * Answers the page's requests about the company's WhatsApp: its number, the message templates and
 * the reminder settings. Status and actions share one path to the cloud, and what the answer says
 * of the number goes to hearOfNumber, which keeps the standing that the outbox later reads.
 */
import { textOf } from '../../common/fields'
import { isLoggedOwnerAdmin } from '../../common/people/roles'
import { byOwner, byRule, onHost } from '../access/guards'
import { assertTenantRequestContext, tenantRequestContext } from '../frame/tenant-context'
import { type CloudRecord, type CloudRequest, serverRequest } from '../server/request'
import { hearOfNumber } from './number'
import { remindersSettings427, saveReminderSettings } from './reminders/settings'
import { companyTemplates, saveCompanyTemplates } from './templates/templates'

const actions = ['provision', 'connect', 'refresh', 'suspend', 'resume']

async function ask(path: string, options: CloudRequest): Promise<CloudRecord> {
  // Taken before the wait and checked after it, ahead of hearOfNumber: that one writes a setting,
  // which must not land in another company's data.
  const company = tenantRequestContext()
  // The caller's options come last, so they win over these two defaults.
  const answer = await serverRequest(path, { cacheTtl: 0, priority: 'interactive', ...options })
  assertTenantRequestContext(company)
  hearOfNumber(answer)
  return answer
}

function act(request: { action?: unknown }): Promise<CloudRecord> {
  const action = textOf(request?.action).toLowerCase()
  if (!actions.includes(action)) throw new Error('Ação de WhatsApp inválida.')
  // Only a refresh is repeated after a failure; the other actions change something and go out
  // once.
  return ask('/api/whatsapp.php', {
    method: 'POST',
    body: { action },
    timeout: action === 'provision' ? 60_000 : 30_000,
    retries: action === 'refresh' ? 1 : 0,
  })
}

/**
 * The permission '*' opens the number's channels even to somebody who is neither owner nor
 * administrator.
 */
export const whatsappChannels = {
  ...byRule(
    operator => isLoggedOwnerAdmin(operator) || operator?.permissions.includes('*') === true,
    'Somente proprietário ou administrador pode conectar o WhatsApp da empresa.',
    {
      'whatsapp:company:status': (request?: { refresh?: boolean }) =>
        ask(`/api/whatsapp.php${request?.refresh === true ? '?refresh=1' : ''}`, { timeout: 20_000, retries: 1 }),
      'whatsapp:company:action': act,
    },
  ),
  ...byOwner('configurar as mensagens automáticas', {
    'whatsapp:templates:get': companyTemplates,
    'whatsapp:templates:save': saveCompanyTemplates,
  }),
  ...byOwner('configurar lembretes', {
    'storefront:reminders:get': remindersSettings427,
    'storefront:reminders:save': onHost('Os lembretes financeiros', saveReminderSettings),
  }),
}
