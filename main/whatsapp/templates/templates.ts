/*
 * Fetches the company's message templates from the cloud and saves edited ones there. Saving
 * checks the texts first, posts them one by one, records the edit in the audit and then fetches
 * everything again, so the caller gets what the cloud holds.
 */
import { type Fields, listOf, textOf } from '../../../common/fields'
import { recordOf } from '../../../common/json'
import { audit } from '../../frame/audit'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { confirmed } from '../../server/outcome'
import { serverRequest } from '../../server/request'
import { repairWhatsappUnicode } from '../message-text'
import { messageKinds } from './kinds'

const longest = 2800
const asked = { retries: 1, cacheTtl: 0, priority: 'interactive' } as const

/** The company's words for each kind of message, as the cloud keeps them. */
export async function companyTemplates() {
  const answer = await serverRequest('/api/whatsapp.php?templates=1', { timeout: 20_000, ...asked })
  // A template whose key isn't among messageKinds is dropped here, so it reaches neither the texts
  // nor the placeholders.
  const known = listOf(answer.templates).filter(({ key }) => messageKinds.some(kind => kind === key))
  const byKey = <Value>(value: (template: Fields) => Value) =>
    Object.fromEntries(known.map(template => [String(template.key), value(template)]))
  return {
    ok: true as const,
    templates: byKey(({ body }) => repairWhatsappUnicode(body)),
    defaults: byKey(({ body, defaultBody }) => repairWhatsappUnicode(defaultBody ?? body)),
    enabled: byKey(({ enabled }) => enabled !== false),
    placeholders: [
      ...new Set(known.flatMap(({ variables }) => (Array.isArray(variables) ? variables.map(String) : []))),
    ],
  }
}

/** Saves one kind after the other: those before one that fails stay saved. */
export async function saveCompanyTemplates(request: { templates?: unknown; enabled?: unknown }) {
  // Company and operator are noted before the first wait, so the audit names whoever began the
  // save even if somebody else logs in meanwhile.
  const company = tenantRequestContext()
  const operator = state.currentOperator
  const [templates, enabled] = [recordOf(request.templates), recordOf(request.enabled)]
  const edited = messageKinds.filter(kind => Object.hasOwn(templates, kind))
  const bodies = edited.map(kind => ({ kind, body: repairWhatsappUnicode(templates[kind]).trim() }))
  // Lengths are checked for all texts before any is sent, so one that is too long leaves every
  // template as it was. An emoji such as 🧾 counts as two.
  const long = bodies.find(({ body }) => body.length > longest)
  if (long) throw new Error(`O modelo “${long.kind}” ultrapassa o limite de 2.800 caracteres.`)
  for (const { kind, body } of bodies) {
    // Only an explicit false switches a kind off; one missing from the request is saved as
    // enabled.
    const saved = { action: 'template_save', templateKey: kind, body, enabled: enabled[kind] !== false }
    confirmed(await serverRequest('/api/whatsapp.php', { method: 'POST', body: saved, timeout: 25_000, ...asked }))
    // Checked after each answer, since the company may have changed during the wait and the next
    // text would then belong to another one.
    assertTenantRequestContext(company)
  }
  const approved_by = textOf(operator?.name)
  if (edited.length)
    audit(operator?.id, 'whatsapp.templates.updated', { keys: edited, approved_by, source: 'cloud_tenant' })
  const { ok, templates: stored, enabled: on } = await companyTemplates()
  return { ok, templates: stored, enabled: on }
}
