/*
 * Reads and saves the rules that say how each pet event is announced. A row keeps its lists as
 * JSON text: listRules turns them into arrays, while ruleFor hands out the bare row and leaves the
 * parsing to its caller, who can use channelsOf for the channels. saveRule checks event and
 * channels before it writes, overwrites the row of that event and reads it back.
 */
import { numberOf } from '../../../../common/fields'
import { parsed, storedList } from '../../../../common/json'
import { petNotificationRules } from '../../../../main/database/schema/pets'
import { statement } from '../../../../main/database/statements'
import { updateRow } from '../../../../main/database/write-row'
import { now } from '../../../../main/frame/clock'
import { state } from '../../../../main/frame/state'
import { clampWindowValue } from '../../../../main/frame/values'
import { notePetChange, petshopChanged } from '../frame/changed'
import { flagOf, given, shortened } from '../frame/form'
import type { NotificationRuleRow } from '../records'
import { petEvents } from './first-rules'

/** "internal" is a note for the team. */
export type MessageChannel = 'internal' | 'whatsapp'
const isChannel = (value: unknown): value is MessageChannel => value === 'internal' || value === 'whatsapp'

export type NotificationRule = NotificationRuleRow & {
  channels: MessageChannel[]
  variables: string[]
  audience: string[]
}

/**
 * JSON that is no array counts as "internal" alone. An array keeps its known channels instead:
 * ["sms","whatsapp"] gives whatsapp, and ["sms"] gives an empty list, not the fallback.
 */
export const channelsOf = ({ channels_json }: Pick<NotificationRuleRow, 'channels_json'>): MessageChannel[] =>
  Array.isArray(parsed(channels_json)) ? storedList(channels_json).filter(isChannel) : ['internal']

/**
 * An audience that is not stored as an array reads as ["all"], the same value saveRule writes when
 * the form names none.
 */
export const listRules = (): NotificationRule[] =>
  statement<NotificationRuleRow>(state.db, 'SELECT * FROM petshop_notification_rules ORDER BY pdv_fold(label)')
    .all()
    .map(rule => ({
      ...rule,
      channels: channelsOf(rule),
      variables: storedList<string>(rule.variables_json),
      audience: Array.isArray(parsed(rule.audience_json)) ? storedList<string>(rule.audience_json) : ['all'],
    }))

export const ruleFor = (event: string): NotificationRuleRow | undefined =>
  statement<NotificationRuleRow>(state.db, 'SELECT * FROM petshop_notification_rules WHERE event_code = ?').get(event)

export type RuleForm = {
  eventCode: string
  enabled?: boolean | number
  channels?: readonly MessageChannel[]
  offsetMinutes?: number | string
  quietStart?: string
  quietEnd?: string
  retryLimit?: number | string
  templateCode?: string
  templateApproved?: boolean | number
  variables?: readonly string[]
  audience?: readonly string[]
  messageTemplate?: string
}

/** Changes all that can be changed of a rule; what the form leaves out goes back to the usual. */
export function saveRule(form: RuleForm): NotificationRuleRow | undefined {
  const code = shortened(given(form, 'event_code'), 60)
  if (!petEvents.some(event => event === code)) throw new Error('Evento de automação inválido.')
  // Leaving channels out and choosing none are different: without a list the rule becomes
  // internal, while a list with no known channel ends up empty and is refused below.
  const channels = Array.isArray(form.channels) ? form.channels.filter(isChannel) : ['internal']
  if (!channels.length) throw new Error('Escolha ao menos um canal.')
  const rule = ruleFor(code)
  // Math.trunc drops fractions towards zero: an offset of -90.5 becomes -90, and a retry limit of
  // 2.9 becomes 2 before the bounds 0 and 3 are applied. An empty template code falls back to the
  // event's own code.
  if (rule)
    updateRow(state.db, petNotificationRules, rule.id, {
      enabled: flagOf(form.enabled),
      channels_json: JSON.stringify(channels),
      offset_minutes: Math.trunc(numberOf(given(form, 'offset_minutes'))),
      quiet_start: shortened(given(form, 'quiet_start'), 5) || '20:00',
      quiet_end: shortened(given(form, 'quiet_end'), 5) || '08:00',
      retry_limit: clampWindowValue(Math.trunc(numberOf(given(form, 'retry_limit'))), 0, 3),
      template_code: shortened(given(form, 'template_code'), 80) || code,
      template_approved: flagOf(given(form, 'template_approved')),
      variables_json: JSON.stringify(Array.isArray(form.variables) ? form.variables : []),
      audience_json: JSON.stringify(Array.isArray(form.audience) ? form.audience : ['all']),
      message_template: shortened(given(form, 'message_template'), 4000),
      updated_by: state.currentOperator?.id ?? null,
      updated_at: now(),
    })
  notePetChange('petshop.notification_rule.saved', { code })
  petshopChanged('da regra de comunicação Pet Shop')
  // Read again after the update, so the caller sees the fallbacks and cut texts as they were
  // stored.
  return ruleFor(code)
}
