import type { Fields } from '../../../../../common/fields'
import { rendererApi } from '../../../../../ui/shell/client'
import type { NotificationRule } from '../../../main/messages/rules'

export const audiences = [
  ['all', 'Todos os tutores autorizados'],
  ['active_plan', 'Planos ativos'],
  ['overdue', 'Pendências financeiras'],
  ['health', 'Saúde e vacinação'],
] as const

/** A rule as its form shows it. */
export const ruleForm = (rule: NotificationRule): Fields => ({
  enabled: rule.enabled,
  channels: rule.channels,
  offsetMinutes: rule.offset_minutes,
  quietStart: rule.quiet_start || '20:00',
  quietEnd: rule.quiet_end || '08:00',
  retryLimit: rule.retry_limit,
  templateCode: rule.template_code || rule.event_code,
  templateApproved: rule.template_approved,
  messageTemplate: rule.message_template,
  audience: rule.audience[0] || 'all',
})

/** All of a rule is saved at once: what was not touched here, as it is by then. */
export async function ruleNow(rule: NotificationRule): Promise<NotificationRule> {
  const rules = await rendererApi.invoke('petshop:notification-rules:list')
  return rules.find(({ id }) => id === rule.id) ?? rule
}
