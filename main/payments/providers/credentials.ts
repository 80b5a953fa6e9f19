import { isConnectionConfirmed } from '../../../common/selling/pix-providers'
import { byOperator, byOwner } from '../../access/guards'
import { scheduleOperationalSync } from '../../changes/schedule'
import { payableAt } from '../../credit/tracking/selected'
import { setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import type { CloudRecord, CloudRequest } from '../../server/request'
import { syncPixPaymentMethod } from '../pix-mode'
import { askPayments, tellPayments } from './cloud'

/** The providers by the names of their routes. The credentials lie in the cloud: here only whether they work is known. */
type Provider = {
  flag: 'mercadoPagoConnected' | 'pagBankConnected' | 'stoneConnected'
  /** Whether PIX works after saving, as far as the answer tells. */
  afterSave(answer: CloudRecord): boolean
  saveLimit?: number
  testLimit?: number
  /** Where the shop finds its credentials. */
  page: string
}

const providers = {
  mercadopago: {
    flag: 'mercadoPagoConnected',
    afterSave: ({ pixReady }) => pixReady === true,
    page: 'https://www.mercadopago.com.br/developers/panel/app',
  },
  pagbank: {
    flag: 'pagBankConnected',
    afterSave: ({ connected }) => connected !== false,
    page: 'https://developer.pagbank.com.br/',
  },
  stone: {
    flag: 'stoneConnected',
    // Its key is tried only by the test.
    afterSave: () => false,
    saveLimit: 30_000,
    testLimit: 45_000,
    page: 'https://docs.openbank.stone.com.br/',
  },
} as const satisfies Record<string, Provider>
type ProviderName = keyof typeof providers

const routeOf = (name: ProviderName) => `/api/integrations/${name}`
const note = (name: ProviderName, connected: boolean) => syncPixPaymentMethod('', { [providers[name].flag]: connected })

const read = (name: ProviderName) => async (): Promise<CloudRecord> => {
  const answer = await askPayments(routeOf(name))
  // A Mercado Pago account without a PIX key of its own is connected and still cannot charge.
  const connected = (name === 'mercadopago' ? answer.pixReady : undefined) ?? answer.connected
  if (connected !== undefined && connected !== null) note(name, Boolean(connected))
  return answer
}

const save = (name: ProviderName) =>
  byOwner('alterar os recebimentos desta empresa', async (form: Record<string, unknown>): Promise<CloudRecord> => {
    const { afterSave, saveLimit }: Provider = providers[name]
    const answer = await tellPayments(routeOf(name), { body: form, timeout: saveLimit })
    note(name, afterSave(answer))
    return answer
  })

const test = (name: ProviderName) => async (): Promise<CloudRecord> => {
  const { testLimit }: Provider = providers[name]
  const answer = await tellPayments(`${routeOf(name)}/test`, { body: {}, timeout: testLimit })
  // A failed one says nothing about the account that the shop receives by.
  if (isConnectionConfirmed(answer)) note(name, true)
  return answer
}

const openPage = (name: ProviderName) => async (): Promise<{ ok: true }> => {
  await state.desktop.openAddress(providers[name].page)
  return { ok: true }
}

type Named = { provider?: string }

function named({ provider }: Named = {}): ProviderName {
  const name = Object.keys(providers).find(known => known === provider) as ProviderName | undefined
  if (!name) throw new Error('Integração inválida.')
  return name
}

/** What customers may still pay there: without its credentials nobody hears of it. */
const chargesLeft = (request: Named) => ({ payable: payableAt(named(request)) })

async function deleteCredentials(request: Named): Promise<CloudRecord> {
  const name = named(request)
  const options: CloudRequest = { method: 'DELETE', timeout: 15_000, retries: 0 }
  const answer = await tellPayments(routeOf(name), options)
  if (answer.ok !== true || answer.connected !== false)
    throw new Error('O Cloud não confirmou a exclusão das credenciais.')
  // The provider's card terminal goes with its account.
  if (name === 'mercadopago') setSetting('point_configured_cache', 0)
  note(name, false)
  scheduleOperationalSync('da desconexão do provedor de cobranças')
  return answer
}

export const providerChannels = byOperator({
  'integration:mercadopago:get': read('mercadopago'),
  'integration:mercadopago:save': save('mercadopago'),
  'integration:mercadopago:test': test('mercadopago'),
  'integration:open-mercadopago': openPage('mercadopago'),
  'integration:pagbank:get': read('pagbank'),
  'integration:pagbank:save': save('pagbank'),
  'integration:pagbank:test': test('pagbank'),
  'integration:open-pagbank': openPage('pagbank'),
  'integration:stone:get': read('stone'),
  'integration:stone:save': save('stone'),
  'integration:stone:test': test('stone'),
  'integration:open-stone': openPage('stone'),
  'integration:charges-left': chargesLeft,
  'integration:credentials:delete': byOwner('excluir as credenciais de pagamento desta empresa', deleteCredentials),
})
