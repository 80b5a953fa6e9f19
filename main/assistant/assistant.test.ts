/*
 * Drives the assistant through its channel, with the model's replies scripted at the cloud address
 * and the lookups run on a real till. A reply with calls makes the code look things up and ask
 * again, so a test queues one output for each round. Cards show what the person gets; the last
 * cloud call shows what the model was told.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Fields } from '../../common/fields'
import { julianaPin, ritaPin, type Shop } from '../../tests/shop'
import { setSetting, setSettings } from '../frame/settings'
import { cash, openTill, stockProduct } from '../sale/sale-fixtures'
import type { AssistantAnswer } from './ask'
import { cleanForAssistant, previewForAssistant } from './preview'

let shop: Shop
beforeEach(async () => {
  shop = await openTill({ cloud: true, login: ritaPin })
})
afterEach(() => shop.close())

/**
 * An empty id matches no kept conversation, so a new one begins.
 */
const ask = (message: string, conversationId = '') =>
  shop.invoke('assistant469:ask', { message, conversationId }) as Promise<AssistantAnswer>

/** The model answers with these, one after the other. */
function answers(...rounds: Fields[][]): void {
  // Each output serves one request, so the number queued must match the rounds that the question
  // takes.
  for (const output of rounds)
    shop.cloud.when('/api/assistant469.php', { status: 200, body: { ok: true, output }, once: true })
}

const says = (text: string) => ({ type: 'message', content: [{ type: 'output_text', text }] })
/**
 * The arguments travel as a JSON string, not as an object.
 */
const calls = (name: string, args: Fields) => ({
  type: 'function_call',
  call_id: name,
  name,
  arguments: JSON.stringify(args),
})

test('a question is looked up in the shop, and the card shows what the report says', async () => {
  const id = stockProduct({ name: 'Café', price: 10 })
  // Three at 10 make 30, paid in full in cash.
  await shop.invoke('sales:create', { items: [{ id, quantity: 3 }], payments: [cash(30)] })
  const { text, cards } = await ask('Quais produtos mais vendi hoje?')
  expect(text).toContain('a começar por Café')
  expect(cards).toMatchObject([{ title: 'Produtos mais vendidos', readOnly: true, period: { from: '2026-07-31' } }])
  expect(cards[0]!.actions.map(({ label }) => label)).toEqual([
    'Abrir relatório completo',
    'Ver Café',
    'Editar produto',
  ])
})

test('text that comes with a question for data is dropped, and what cannot be read fails nothing', async () => {
  // The first output holds text and calls together. Calls take precedence, so “Um momento…” is
  // never read; the unknown product and the unknown tool yield no card, and the second round still
  // answers.
  answers([says('Um momento…'), calls('get_product', { id: 999 }), calls('drop_tables', {})], [says('Não achei.')])
  expect(await ask('E o produto 999?')).toMatchObject({ text: 'Não achei.', cards: [] })
})

test.each<[string, Fields, string]>([
  [
    'a day that no calendar has',
    { type: 'daily', dateFrom: '2026-02-30', dateTo: '2026-03-01' },
    'Informe início e fim',
  ],
  ['eleven years', { type: 'daily', dateFrom: '2015-01-01', dateTo: '2026-01-01' }, 'até dez anos'],
  ['another trade', { type: 'petshop_summary', dateFrom: '2026-01-01', dateTo: '2026-01-01' }, 'não encontrado'],
])('a report for %s is told to the model, not to the shop', async (_, args, message) => {
  answers([calls('run_report', args)], [says('Certo.')])
  const asked = ask('?')
  expect(await asked).toMatchObject({ text: 'Certo.', cards: [] })
  // The last request is the second round, which carries the tool's result back. The refusal stands
  // there as text for the model, while the person gets a normal answer.
  expect(JSON.stringify(shop.cloud.calls.at(-1))).toContain(message)
})

test.each<[trade: string, settings: Parameters<typeof setSettings>[0], type: string, figures: unknown[], way: string]>([
  [
    'a pet shop',
    { subscription_cache: JSON.stringify({ account: { businessModule: 'petshop' } }) },
    'petshop_summary',
    ['Atendimentos', 'Pets atendidos', 'Concluídos', 'Cancelados / faltas', 'Vendas para pets'],
    '/petshop',
  ],
  [
    'a delivery shop',
    { active_business_model: 'delivery' },
    'delivery_daily',
    ['Pedidos', 'Total'],
    '/delivery-relatorios',
  ],
])('%s asks for its own figures, and is led to their own screen', async (_, settings, type, figures, way) => {
  // The trade comes from a different setting in each row: the cached subscription for the pet
  // shop, the business model for the delivery shop.
  setSettings(settings)
  const period = { dateFrom: '2026-07-01', dateTo: '2026-07-31' }
  answers([calls('report_catalog', {}), calls('run_report', { type, ...period })], [says('Pronto.')])
  const { cards } = await ask('Como foi o mês?')
  // Both calls sit in one round and run in order, so card 0 is the catalog and card 1 the report.
  expect(cards[0]!.data).toContainEqual(expect.objectContaining({ type }))
  const { data, actions } = cards[1]!
  expect((data as { summary: Fields[] }).summary.map(({ label }) => label)).toEqual(figures)
  expect(actions.map(({ path }) => path)).toEqual([way])
})

test('of all that a parts shop knows, the model hears the list that it asked for', async () => {
  setSetting('subscription_cache', JSON.stringify({ account: { businessModule: 'autoparts' } }))
  stockProduct({ name: 'Pastilha', stock: 1, min_stock: 3 })
  const period = { dateFrom: '2026-07-01', dateTo: '2026-07-31' }
  answers([calls('run_report', { type: 'autoparts_stock', ...period })], [says('Compre pastilhas.')])
  const { cards } = await ask('O que falta?')
  // The array must match in length too, so this also proves that there is no second card.
  expect(cards).toMatchObject([
    { title: 'Estoque técnico de peças', data: { returnedRows: 1, summary: { low_stock: 1 } } },
  ])
  // The minimum is 3 and 1 is in stock, so 2 are suggested.
  expect(cards[0]!.data).toMatchObject({ rows: [{ name: 'Pastilha', suggested_quantity: 2 }] })
})

test('a cashier hears neither what goods cost nor what people owe', async () => {
  const id = stockProduct({ name: 'Café', price: 10, cost: 4 })
  // The product is made while the owner is logged in; only the questions are the cashier's.
  shop.login(julianaPin)
  answers([calls('get_product', { id }), calls('customer_debts', { customerId: 0, status: 'all' })], [says('Pronto.')])
  const { cards } = await ask('Quanto custa o café?')
  // Two calls, one card: the debts are withheld altogether, the product only loses its cost.
  expect(cards).toHaveLength(1)
  expect(cards[0]!.data).not.toHaveProperty('cost')
  // The owner also gets “Editar produto” for a product; here the exact match rules it out.
  expect(cards[0]!.actions).toEqual([{ label: 'Ver Café', path: `/produtos?detail=${id}` }])
})

test('whoever logs in meanwhile never sees the answer', async () => {
  shop.cloud.when('/api/assistant469.php', {
    status: 200,
    body: { ok: true, output: [says('42')] },
    late: 100,
    once: true,
  })
  const asked = ask('Quanto vendi?')
  // The second question must come before the login, because the lock is held for each person and
  // shop.
  await expect(ask('E ontem?')).rejects.toThrow('Aguarde a resposta anterior.')
  shop.login(julianaPin)
  await expect(asked).rejects.toThrow('A conta ou o operador mudou.')
})

test('a ninth question for data ends it, and a line that breaks keeps the conversation as it was', async () => {
  answers([says('Olá!')])
  const { conversationId } = await ask('Oi')
  // All nine come in one round: eight run, and the ninth throws before it is looked up.
  answers(Array.from({ length: 9 }, () => calls('help', { query: 'vender' })))
  await expect(ask('Tudo', conversationId)).rejects.toThrow('Muitas consultas em uma pergunta.')
  shop.cloud.when('/api/assistant469.php', { as: 'cut', once: true })
  await expect(ask('De novo', conversationId)).rejects.toThrow()
  answers([says('Sim.')])
  // The same id coming back shows that neither failure lost the conversation; otherwise a new UUID
  // would be returned.
  expect(await ask('E agora?', conversationId)).toMatchObject({ conversationId, text: 'Sim.' })
})

test('secrets stay here, and long answers are cut', () => {
  const told = {
    auth_token: 'x',
    pin: '1',
    pixQrCode: 'x',
    pin_hash: 'x',
    spinach: 'ok',
    rows: Array(200).fill({ a: 'é'.repeat(300) }),
  }
  // Keys are not dropped for merely containing “pin”: pin and pin_hash go, spinach stays.
  expect(Object.keys(cleanForAssistant(told) as object)).toEqual(['spinach', 'rows'])
  const preview = previewForAssistant(told) as { rows: unknown[]; previewLimited: boolean }
  // Of the 200 rows 40 are left, and the flag says that something was cut.
  expect([preview.rows.length, preview.previewLimited]).toEqual([40, true])
})
