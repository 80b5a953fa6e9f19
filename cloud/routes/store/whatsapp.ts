/*
 * Plays a company's WhatsApp number: its state, its message templates and the messages it has
 * sent, all kept in the company's store. One address serves them: a GET gives the templates or the
 * state, and a POST does what its action says. The number has to be provisioned before the routes
 * change its state in other ways, and notify records a message only while the connection is open.
 * setNumber changes the same state from outside these routes.
 */
import { createHash } from 'node:crypto'
import { type CompanyRoutes, now, Refusal, record, text } from '../../ask'
import type { Company, Json } from '../../state'
import { storeOf } from './store'

/** The smallest picture there is: nobody scans it. */
const code = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPhfDwAChwGA60e6kgAAAABJRU5ErkJggg=='

/**
 * The state of a number that was never set up. It is spread beneath the stored fields, so that one
 * which isn't stored yet still has a value.
 */
const unknown = {
  ...{ configured: false, enabled: false, connectionStatus: 'close', lifecycleStatus: 'none' },
  lastConnectedAt: '',
}
/** What each action makes of the company's own number. Only a scan opens it. */
const becomes: Record<string, object> = {
  provision: { configured: true, enabled: true, lifecycleStatus: 'active' },
  connect: { connectionStatus: 'connecting' },
  refresh: {},
  suspend: { lifecycleStatus: 'suspended', connectionStatus: 'close', enabled: false },
  resume: { lifecycleStatus: 'active', connectionStatus: 'open', enabled: true },
}

/**
 * The keys are the events that notify knows. The places in double braces are not filled in here; a
 * message is recorded with the fields it came with.
 */
const usual: Record<string, string> = {
  order_owner: 'Novo pedido {{pedido}} de {{cliente}}.',
  account_received: 'Olá, {{cliente}}! Recebemos {{valor}}.',
  account_reminder: 'Olá, {{cliente}}! {{referencia}} vence em {{vencimento}}.',
  account_payable: '{{referencia}} vence em {{vencimento}}: {{valor}}.',
  order_created: 'Olá, {{cliente}}! Seu pedido {{pedido}} chegou.',
  order_status: 'Seu pedido {{pedido}} mudou: {{situacao}}.',
  catalog_shared: 'Nosso catálogo: {{link}}',
  customer_welcome: 'Bem-vindo, {{cliente}}!',
  quote_created: 'Seu orçamento {{documento}}: {{link}}',
  credit_created: 'Olá, {{cliente}}! Sua compra {{referencia}} foi anotada: {{valor}}.',
  debt_reminder: 'Olá, {{cliente}}! {{referencia}} vence em {{vencimento}}.',
  payment_partial: 'Recebemos {{valor}}. Falta {{saldo}}.',
  payment_paid: 'Recebemos {{valor}}. Está tudo pago!',
  booklet_created: 'Seu carnê {{referencia}} está pronto.',
  booklet_upcoming: 'Uma parcela do carnê vence em {{vencimento}}.',
  booklet_due: 'Uma parcela do carnê vence hoje.',
  booklet_overdue: 'Uma parcela do carnê venceu em {{vencimento}}.',
  booklet_partial: 'Parcela recebida. Falta {{saldo}}.',
  booklet_paid: 'Carnê quitado. Obrigado!',
}

function templatesOf(company: Company): Json[] {
  // What the shop saved lies over the default with the same key, and defaultBody still shows the
  // usual text beside it. A saved key that is not among the usual ones isn't listed.
  const own = record(storeOf(company).commerce?.whatsapp_templates)
  return Object.entries(usual).map(([key, defaultBody]) => ({
    ...{ key, body: defaultBody, defaultBody, enabled: true, variables: ['cliente', 'valor', 'vencimento'] },
    ...record(own[key]),
  }))
}

/** Messages that the company's number has sent, the latest last. None leaves this computer. */
export const messagesOf = (company: Company): Json[] => storeOf(company).messages ?? []

/** Plays the scan of the code, or anything else that happens to the number. */
export function setNumber(company: Company, how: string): void {
  const store = storeOf(company)
  // Opening includes what provision sets, so it also works for a number that was never set up;
  // close changes the connection alone.
  const change = {
    open: { ...becomes.provision, connectionStatus: 'open', lastConnectedAt: now() },
    close: { connectionStatus: 'close' },
    suspend: becomes.suspend,
    never: unknown,
  }[how]
  if (!change) throw new Refusal(422, 'It is open, close, suspend or never.')
  store.whatsapp = { ...unknown, ...record(store.whatsapp), ...change }
}

/** One message for each event, thing, qualifier and phone, however often it comes. */
function notify(company: Company, { action: _, ...message }: Json): object {
  const store = storeOf(company)
  // A blocked message gets an ordinary answer with automaticAccepted false. Only an unknown event
  // without words of its own is thrown back as an error.
  if (record(store.whatsapp).connectionStatus !== 'open') return refused('connection_required')
  if (store.unwilling?.includes(text(message.phone))) return refused('opt_out')
  const template = templatesOf(company).find(({ key }) => key === message.event)
  // A pet shop's messages bring their own words.
  if (!template && !text(record(message.context).message)) throw new Refusal(422, 'Tipo de mensagem desconhecido.')
  if (template?.enabled === false) return refused('template_disabled')
  // In a JSON array the parts can't run together: "a" with "bc" differs from "ab" with "c". A
  // missing qualifier counts the same as an empty one.
  const identity = JSON.stringify([message.event, message.entityId, message.qualifier ?? '', message.phone])
  const id = createHash('sha256').update(identity).digest('hex').slice(0, 16)
  store.messages ??= []
  // A repeat leaves the first message and its time as they were, and gets the same answer as the
  // first.
  if (!store.messages.some(known => known.id === id)) store.messages.push({ id, at: now(), ...message })
  return { ok: true, automaticAccepted: true, delivery: { status: 'queued', row: { id, status: 'queued' } } }
}

const refused = (reason: string) => ({ ok: true, automaticAccepted: false, delivery: { status: 'blocked', reason } })

export const whatsappRoutes: CompanyRoutes = {
  'GET /api/whatsapp.php': ({ company, query }) =>
    query.has('templates')
      ? { ok: true, templates: templatesOf(company) }
      : { ok: true, status: { ...unknown, ...storeOf(company).whatsapp } },
  'POST /api/whatsapp.php': ({ company, body }) => {
    const action = text(body.action)
    const store = storeOf(company)
    // This action and the next come before the look into becomes, as they don't change the
    // number's state and have no entry there.
    if (action === 'notify') return notify(company, body)
    if (action === 'template_save') {
      store.commerce ??= {}
      const saved = { body: text(body.body), enabled: body.enabled !== false }
      store.commerce.whatsapp_templates = { ...store.commerce.whatsapp_templates, [text(body.templateKey)]: saved }
      return { ok: true }
    }
    // Asking for an own key keeps inherited names such as "constructor" from passing as actions.
    if (!Object.hasOwn(becomes, action)) throw new Refusal(422, 'Ação desconhecida do WhatsApp.')
    const known = record(store.whatsapp)
    if (action !== 'provision' && !known.configured) throw new Refusal(422, 'Ative o WhatsApp da empresa primeiro.')
    // The action's fields go last and win. After provision and connect the number is configured,
    // active and "connecting"; suspend leaves configured true, so a later resume gets past the
    // check above.
    store.whatsapp = { ...unknown, ...known, ...becomes[action] }
    return {
      ok: true,
      status: store.whatsapp,
      ...(action === 'connect' && { base64: `data:image/png;base64,${code}` }),
    }
  },
}
