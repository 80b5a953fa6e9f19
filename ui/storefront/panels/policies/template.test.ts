/*
 * Checks the finished HTML of the policy templates: placeholders, escaping, and for each kind its
 * heading, its closing placeholder and its length.
 */
import { expect, test } from 'vitest'
import { storefrontPolicyKinds } from '../../../shell/words/orders/storefront'
import { policyTemplateHtml } from './template'

test('what the store has not said stands in brackets, and its name is a text', () => {
  const empty = policyTemplateHtml('privacy_policy', {})
  for (const missing of ['Nome da empresa', 'CPF/CNPJ', 'Endereço completo da empresa', 'Canal de atendimento'])
    expect(empty).toContain(`[${missing}]`)
  const filled = policyTemplateHtml('refund_policy', {
    legal_name: ' ',
    trade_name: '<b onclick="x">Ana</b>',
    city: 'Assis',
  })
  // The blank legal name is passed over for the trade name, and a city alone makes an address
  // without any separator.
  expect(filled).toContain('<strong>&lt;b onclick=&quot;x&quot;&gt;Ana&lt;/b&gt;</strong> — [CPF/CNPJ]<br>Assis<br>')
})

test.each(storefrontPolicyKinds)('$label fits its field and ends with what the owner adds', ({ key, label }) => {
  const html = policyTemplateHtml(key, {})
  expect(html).toMatch(new RegExp(`^<h2>${label}</h2>[\\s\\S]+\\[Complete com [^\\]]+\\]</p>$`))
  expect(html.length).toBeLessThan(12_000)
})
