/*
 * Tests looking up addresses, moving the company and recognising a caller by phone, against a shop
 * whose network is replaced. `open` starts the shop and puts its own `fetch` in place, which notes
 * requests in `asked` and answers from `answers`; a test changes `answers` midway to let services
 * fail or return. With `cloud` set, calls to the shop's cloud go through to the test cloud instead
 * and are not noted.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'
import { getSetting, setSettings } from '../../frame/settings'
import { refreshStorefrontProvisioning } from '../../storefront/provisioning'
import { lookupBrazilAddress } from './lookup'

let shop: Shop
let asked: string[]
/** What the services answer, by a part of their address; whoever is missing is out of reach. */
let answers: Record<string, unknown>

/**
 * `options` comes last, so a test can log in with another PIN.
 */
async function open(options: Parameters<typeof openShop>[0] = {}) {
  shop = await openShop({ login: ritaPin, ...options })
  // Kept before the replacement below, which would otherwise call itself.
  const fetch = shop.desktop.fetch.bind(shop.desktop)
  shop.desktop.fetch = async (address, request) => {
    if (options.cloud && address.startsWith(shop.cloud.url)) return fetch(address, request)
    asked.push(address)
    const known = Object.keys(answers).find(part => address.includes(part))
    if (!known) throw new TypeError('fetch failed')
    const answer = answers[known]
    // A body can be read once only, and the same answer may serve several requests.
    return answer instanceof Response ? answer.clone() : Response.json(answer)
  }
}
beforeEach(() => {
  asked = []
  answers = {}
})
afterEach(() => shop.close())

const viaCep = { cep: '19990-010', logradouro: 'Rua das Acácias', bairro: 'Centro', localidade: 'Exemplo', uf: 'SP' }
/**
 * Road and suburb differ from the postcode's on purpose: the expected results show that the map
 * gives the point while the street stays the postcode's.
 */
const onMap = {
  lat: '-22.41',
  lon: '-50.57',
  display_name: 'Rua das Acácias',
  address: { road: 'Outra', suburb: 'Vila' },
}
const street = { address: 'Rua das Acácias', neighborhood: 'Centro', city: 'Exemplo', state: 'SP', zip: '19990010' }

test('a postcode fills the street in; its point comes with it or from the map, which is asked once', async () => {
  await open()
  // Longitude comes first here and both are text; the lookup must return them swapped and as
  // numbers.
  answers = { '/ws/': viaCep, '/v2/': { cep: '19990010', location: { coordinates: ['-50.57', '-22.41'] } } }
  const point = { latitude: -22.41, longitude: -50.57, coordinatesReady: true }
  const byPostcode = await lookupBrazilAddress({ zipCode: '19990-010', number: '12' })
  expect(byPostcode).toMatchObject({ provider: 'BrasilAPI CEP v2', results: [{ ...street, ...point, number: '12' }] })
  // Street and point each needed one of the two postcode services, so the map was not asked.
  expect(asked).toHaveLength(2)

  // East of Brazil, and a service that is down.
  answers = { '/ws/': viaCep, '/v2/': new Response('', { status: 503 }), '/search': [{ lat: -22, lon: -20 }, onMap] }
  // One after the other, so the second can find what the first has stored.
  const [first, again] = [
    await lookupBrazilAddress({ zip: '19990010' }),
    await lookupBrazilAddress({ zip: '19990010' }),
  ]
  expect(first).toMatchObject({ provider: 'OpenStreetMap/Nominatim', results: [{ ...street, ...point }] })
  expect(again).toEqual({ ...first, cached: true })
  // The total for both lookups: the repeated one added no search.
  expect(asked.filter(address => address.includes('/search'))).toHaveLength(4)
})

test('without a point the address is still good, and nothing at all is no address', async () => {
  await open()
  answers = { '/ws/': viaCep, '/search': [] }
  // Latitude 0 stands for a missing point here, and the warning says why.
  expect(await shop.invoke('delivery:address:lookup', { zipCode: '19990010' })).toMatchObject({
    ...{ ok: true, provider: 'ViaCEP', coordinatesReady: false, coordinatesPending: true },
    ...{ results: [{ ...street, latitude: 0 }], warning: expect.stringContaining('Nenhuma coordenada encontrada') },
  })
  // The same gap that is a mere warning for a delivery is an error for the company's address.
  await expect(shop.invoke('address:company:lookup', { zip: '19990010' })).rejects.toThrow('Nenhuma coordenada')
  // JSON that breaks off halfway must end in a warning, not in a rejected call.
  answers = { '/search': new Response('[{"lat":') }
  expect((await shop.invoke('delivery:address:lookup', { query: 'Rua A' })).warning).toContain('incompleta')
  // 'Rua A' above was enough to search with; nothing at all, or 'Rua' alone, is not.
  for (const request of [{}, { query: 'Rua' }])
    expect(await shop.invoke('delivery:address:lookup', request)).toMatchObject({
      ...{ ok: false, results: [], error: 'Informe CEP ou endereço, cidade e UF para localizar.' },
    })
})

test('the company moves: its address stays without a point, and its point reaches the store', async () => {
  await open({ cloud: true })
  const moved = { zip: '19990-010', number: '7' }
  // `answers` is still empty, so neither the cloud nor any other service can help.
  shop.cloud.when('/api/address/lookup', { status: 503 })
  expect(await shop.invoke('delivery:company-location:lookup', moved)).toMatchObject({
    ...{ saved: true, coordinatesReady: false, latitude: 0, zip: '19990010', number: '7' },
  })
  // The postcode is stored as digits only, without its hyphen.
  expect([getSetting('company_zip'), getSetting('company_number')]).toEqual(['19990010', '7'])

  answers = { '/ws/': viaCep, '/search': [onMap] }
  setSettings({ fast_remote_delivery_settings: JSON.stringify({ ownDeliveryPerKmCents: 150 }) })
  // The request is empty, so postcode and number come from what the failed lookup saved.
  expect(await shop.invoke('delivery:company-location:lookup', {})).toMatchObject({ latitude: -22.41, city: 'Exemplo' })
  expect([getSetting('company_latitude'), getSetting('company_city')]).toEqual(['-22.41', 'Exemplo'])
  // The 150 comes from the settings above; the limit of 10 km was not among them and is filled in.
  expect(JSON.parse(getSetting('storefront_pending_delivery_settings'))).toMatchObject({
    ...{ storeLatitude: -22.41, ownDeliveryPerKmCents: 150, ownDeliveryMaxKm: 10 },
  })

  // A new computer knows nothing yet of the store's fees: it must not replace them.
  shop.cloud.openStore(shop.cloud.state.companies[0]!)
  await refreshStorefrontProvisioning()
  // Emptied to look like the new computer. The lookup that follows must then leave nothing waiting
  // for the store.
  setSettings({ fast_remote_delivery_settings: '', storefront_pending_delivery_settings: '' })
  await shop.invoke('delivery:company-location:lookup', {})
  expect(getSetting('storefront_pending_delivery_settings')).toBe('')

  shop.login(julianaPin)
  await expect(shop.invoke('delivery:company-location:lookup', moved)).rejects.toThrow('Somente o proprietário')
})

test('who calls is known by the whole number, however it is written', async () => {
  await open({ cloud: true })
  const add = shop.db.prepare(
    `INSERT INTO customers (name, phone, whatsapp, active, created_at, updated_at) VALUES (?, ?, ?, ?, '', '')`,
  )
  // Ana's number stands in `whatsapp` alone, with country code and punctuation. The next two rows
  // share its last nine digits, but one has another area code and the other is inactive.
  add.run('Ana', '', '+55 (18) 99999-0001', 1)
  add.run('Ana de outra cidade', '28 99999-0001', '', 1)
  add.run('Ana que saiu', '18999990001', '', 0)
  add.run('Rui', '(18) 3333-0002', '18999990002', 1)
  const find = async (phone: string) =>
    (await shop.invoke('delivery:customer:lookup', { phone })).localRows.map(({ name }) => name)
  expect(await find('(18) 99999-0001')).toEqual(['Ana'])
  // Rui is found by `phone` although his `whatsapp` is a different number.
  expect(await find('1833330002')).toEqual(['Rui'])
  // The last eight digits of three stored numbers, and still nobody: a part of a number does not
  // count.
  expect(await find('99990001')).toEqual([])

  const company = shop.cloud.state.companies[0]!
  shop.cloud.openStore(company)
  await refreshStorefrontProvisioning()
  // The street is known from an online order only; no local customer has it.
  Object.assign(shop.cloud.orderOnline(company), { customer_phone: '18999990001', shipping_street: 'Rua das Acácias' })
  const lookup = () => shop.invoke('delivery:customer:lookup', { phone: '18999990001' })
  expect(await lookup()).toMatchObject({ found: true, customer: { shipping_street: 'Rua das Acácias' } })
  // With the connection cut, the local customers still come back, marked as offline.
  shop.cloud.when('/api/storefront/customer-lookup', { as: 'cut' })
  expect(await lookup()).toMatchObject({ found: false, offline: true, rows: [{ name: 'Ana' }] })

  // Another company is open by the time of the answer: these are not its customers.
  const late = lookup()
  // The lookup is under way and not yet awaited, so the token changes before its answer is used.
  setSettings({ auth_token: 'outra' })
  await expect(late).rejects.toThrow('A empresa foi trocada')
})
