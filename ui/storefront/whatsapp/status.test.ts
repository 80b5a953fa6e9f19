import { expect, test } from 'vitest'
import { normalizeIntegrationStatus, normalizeWhatsappAutomationStatus, safeDataImageUrl, standingOf } from './status'

const unconfigured = { status: { configured: false } }

test.each([
  [undefined, undefined, 'Consultando a configuração segura no Cloud...', 'Ativar e gerar QR Code'],
  [{ pendingCreation: 1 }, unconfigured, 'Publique o catálogo para concluir', 'Ativar e gerar QR Code'],
  [{ whatsapp: { status: 'Online' } }, unconfigured, 'Conectado e pronto', 'Ativar e gerar QR Code'],
  [{}, { configured: '1', connectionStatus: 'OPEN' }, 'Conectado e pronto', 'Atualizar conexão'],
  [{}, { configured: 1, lifecycleStatus: 'SUSPENDED' }, 'Configuração recebida', 'Reativar WhatsApp'],
  [
    { automation: { whatsapp: { mode: 'Direct' } } },
    { configured: true },
    'Número da loja cadastrado',
    'Mostrar QR Code',
  ],
  [{}, unconfigured, 'Conecte o WhatsApp da empresa aqui', 'Ativar e gerar QR Code'],
])('with %j and %j the number stands so: %s', (integrations, company, text, label) => {
  const standing = standingOf(normalizeWhatsappAutomationStatus(integrations), normalizeIntegrationStatus(company))
  expect(standing).toMatchObject({ text: expect.stringContaining(text), actionLabel: label })
})

test('how many messages wait is known, none, or unknown', () => {
  const pending = (answer: object) => normalizeWhatsappAutomationStatus(answer)!.pendingMessages
  expect([{ queue: { pending: 0 } }, { pendingMessages: '4' }, { queue: { queued: 'x' } }, {}].map(pending)).toEqual([
    ...[0, 4, undefined, undefined],
  ])
})

test.each([
  ['data:image/png;base64,iVBORw0KGgo=', true],
  ['data:image/gif;base64,R0lGODlh', false],
  ['data:image/svg+xml;base64,PHN2Zz4=', false],
  [`data:image/png;base64,${'A'.repeat(1_500_000)}`, false],
  ['https://exemplo.test/codigo.png', false],
])('%.40s is a code to scan: %s', (address, isCode) => expect(safeDataImageUrl(address) !== '').toBe(isCode))
