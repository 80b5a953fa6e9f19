import { textOf } from '../../../common/fields'
import { isRecord, recordOf } from '../../../common/json'
import type { NoticeType } from '../../shell/kit/notices/Notice'

/* How the company's own WhatsApp stands, from two answers that each know a part of it. */

const flag = (value: unknown): boolean => value === true || value === 1 || value === '1'
const wordOf = (value: unknown, most: number): string => textOf(value).slice(0, most).toLowerCase()

function pendingOf(...counts: unknown[]): number | undefined {
  const count = counts.find(value => value !== undefined && value !== null)
  return count !== undefined && Number.isFinite(Number(count)) ? Math.max(0, Number(count)) : undefined
}

/** Which of the company's services are connected, as its cloud tells it; older clouds put WhatsApp in other places. */
export function normalizeWhatsappAutomationStatus(answer: unknown) {
  if (!isRecord(answer)) return undefined
  const whatsapp = recordOf(
    [
      ...[answer.whatsappAutomation, answer.whatsappEvolution, answer.whatsapp_evolution],
      ...[recordOf(answer.automation).whatsapp, answer.whatsapp],
    ].find(isRecord),
  )
  const queue = recordOf([answer.whatsappQueue, answer.queue, whatsapp.queue].find(isRecord))
  const pending = pendingOf(queue.pending, queue.queued, answer.pendingMessages)
  const money = recordOf([answer.mercadoPago, answer.mercadopago].find(isRecord))
  const [configured, enabled] = [flag(money.configured), flag(money.enabled)]
  return {
    pendingCreation: flag(answer.pendingCreation),
    whatsappConnected: flag(answer.whatsappConnected),
    whatsappConfigured: flag(answer.whatsappConfigured),
    whatsappStatus: wordOf(answer.whatsappStatus, 48),
    pendingMessages: pending,
    mercadoPago: { configured, enabled, connected: flag(money.connected) || (configured && enabled) },
    whatsapp: {
      connectionStatus: wordOf(whatsapp.connectionStatus, 48),
      status: wordOf(whatsapp.status, 48),
      mode: wordOf(whatsapp.mode, 48),
      provider: wordOf(whatsapp.provider, 48),
      connected: flag(whatsapp.connected),
      online: flag(whatsapp.online),
      ready: flag(whatsapp.ready),
      configured: flag(whatsapp.configured),
      enabled: flag(whatsapp.enabled),
      queue: { pending },
    },
  }
}
export type Integrations = ReturnType<typeof normalizeWhatsappAutomationStatus>

/** The connection of the company's number. */
export function normalizeIntegrationStatus(answer: unknown) {
  const status = [recordOf(answer).status, answer].find(isRecord)
  return (
    status && {
      configured: flag(status.configured),
      enabled: flag(status.enabled),
      lifecycleStatus: wordOf(status.lifecycleStatus, 64),
      connectionStatus: wordOf(status.connectionStatus, 64),
      lastConnectedAt: textOf(status.lastConnectedAt).slice(0, 48),
    }
  )
}
export type CompanyStatus = ReturnType<typeof normalizeIntegrationStatus>

export type WhatsappAction = 'provision' | 'connect' | 'refresh' | 'resume'

type Standing = {
  connected: boolean
  text: string
  badge: { label: string; type?: NoticeType }
  action: WhatsappAction
  actionLabel: string
  pending: number | undefined
}

export function standingOf(integrations: Integrations, company: CompanyStatus): Standing {
  const whatsapp = integrations?.whatsapp
  const words = [company?.connectionStatus, whatsapp?.connectionStatus, whatsapp?.status, integrations?.whatsappStatus]
  const connected =
    [whatsapp?.connected, whatsapp?.online, whatsapp?.ready, integrations?.whatsappConnected].some(Boolean) ||
    ['connected', 'online', 'ready', 'open'].includes(words.find(Boolean) ?? '')
  const configured =
    connected ||
    [company?.configured, whatsapp?.configured, whatsapp?.enabled, integrations?.whatsappConfigured].some(Boolean)
  const mode = whatsapp?.mode || whatsapp?.provider

  function text(): string {
    if (!integrations && !company) return 'Consultando a configuração segura no Cloud...'
    if (integrations?.pendingCreation) return 'Publique o catálogo para concluir a conexão desta empresa.'
    if (connected) return 'Conectado e pronto para os envios automáticos'
    if (!configured) return 'Conecte o WhatsApp da empresa aqui no PDV pelo QR Code.'
    return mode === 'direct'
      ? 'Número da loja cadastrado; conecte o envio automático no Portal.'
      : 'Configuração recebida; confirme o estado da conexão no Portal.'
  }
  function action(): [WhatsappAction, string] {
    if (!company?.configured) return ['provision', 'Ativar e gerar QR Code']
    if (company.lifecycleStatus === 'suspended') return ['resume', 'Reativar WhatsApp']
    return connected ? ['refresh', 'Atualizar conexão'] : ['connect', 'Mostrar QR Code']
  }
  const [next, actionLabel] = action()
  return {
    ...{ connected, text: text(), action: next, actionLabel, pending: integrations?.pendingMessages },
    badge: connected
      ? { label: 'Conectado', type: 'success' }
      : configured
        ? { label: 'Configuração pendente', type: 'warning' }
        : { label: 'Não conectado' },
  }
}

/** A picture that came inside an answer; empty for anything else. */
export function safeDataImageUrl(value: unknown): string {
  const text = textOf(value)
  const isPicture = /^data:image\/(png|jpe?g|webp);base64,[a-z0-9+/=\s]+$/i.test(text)
  return isPicture && text.length <= 1_500_000 ? text : ''
}
