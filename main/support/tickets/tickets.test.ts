import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'
import { statement } from '../../database/statements'
import { resetCloudRequests } from '../../server/memory'
import { flushSupportOutbox, queueSupportAction } from '../outbox'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ cloud: true, login: ritaPin })
})
afterEach(() => shop.close())

const tickets = '/api/support/tickets'
const printer = { subject: 'A impressora parou', message: 'Nada sai desde as dez horas.' }
const create = (subject = printer.subject) =>
  queueSupportAction({
    action: 'create',
    payload: { subject, category: 'impressao', priority: 'normal', message: printer.message },
  })
const list = () => shop.invoke('support:tickets:list')
const inCloud = () => shop.cloud.state.companies[0]!.tickets ?? []

test('a ticket of a dead network waits, and is there once when the line is back', async () => {
  const dead = shop.cloud.when(tickets, { as: 'cut' })
  expect(await shop.invoke('support:ticket:create', printer)).toMatchObject({ queued: true })
  expect(await list()).toMatchObject({ ok: false, offline: true, pending: 1 })
  const { rows } = await shop.invoke('support:tickets:list', { cloud: false })
  expect(rows).toMatchObject([{ protocol: 'OFFLINE-00001', status: 'queued', subject: printer.subject }])
  await expect(shop.invoke('support:ticket:detail', rows[0]!)).rejects.toThrow('está aguardando conexão')

  dead()
  resetCloudRequests()
  expect(await list()).toMatchObject({ ok: true, pending: 0, rows: [{ protocol: 'SUP-000001', status: 'open' }] })
})

test('a lost answer makes no second ticket', async () => {
  const dead = shop.cloud.when(tickets, { as: 'lost' })
  await shop.invoke('support:ticket:create', printer)
  expect(inCloud()).toHaveLength(1)
  dead()
  resetCloudRequests()
  expect((await list()).rows).toHaveLength(1)
  expect(inCloud()).toHaveLength(1)
})

test('a refused ticket says why and holds up no other; a login that ended holds up all', async () => {
  create('Teste')
  create()
  expect(await flushSupportOutbox()).toMatchObject({ ok: false, sent: 1, failed: 1, pending: 1 })
  expect((await list()).rows).toMatchObject([
    { subject: 'Teste', refused: true, last_error: expect.stringContaining('Descreva o problema') },
    { subject: printer.subject, status: 'open' },
  ])
  // It is not asked about again and again.
  expect(await flushSupportOutbox()).toMatchObject({ ok: true, sent: 0, failed: 0, pending: 1 })
  // Written anew, it gives way to what was taken.
  const corrects = (await list()).rows[0]!.id
  await expect(shop.invoke('support:ticket:create', { ...printer, subject: 'Teste', corrects })).rejects.toThrow()
  expect(await list()).toMatchObject({ pending: 1 })
  await shop.invoke('support:ticket:create', { ...printer, corrects })
  expect((await list()).rows.map(({ status }) => status)).toEqual(['open', 'open'])

  create()
  create()
  shop.cloud.when(tickets, { status: 403 })
  expect(await flushSupportOutbox()).toMatchObject({ sent: 0, failed: 1, pending: 2 })
})

test('what the support says no to at once stays with whoever wrote it', async () => {
  await expect(shop.invoke('support:ticket:create', { ...printer, subject: 'Teste' })).rejects.toThrow('Descreva')
  for (const short of [{ subject: 'abc' }, { message: 'só nove c' }])
    await expect(shop.invoke('support:ticket:create', { ...printer, ...short })).rejects.toThrow('mais detalhes')
  expect(statement(shop.db, 'SELECT * FROM support_outbox').all()).toEqual([])
})

test('an answer goes into its ticket, and a late "no" becomes a notice', async () => {
  await shop.invoke('support:ticket:create', printer)
  const [ticket] = (await list()).rows
  const answered = await shop.invoke('support:ticket:reply', { id: ticket!.id, message: 'Já reiniciei.' })
  expect(answered).toMatchObject({ messages: [{}, { author_type: 'customer', message: 'Já reiniciei.' }] })
  await expect(shop.invoke('support:ticket:reply', { id: ticket!.id, message: '  ' })).rejects.toThrow('Digite')

  const dead = shop.cloud.when(`${tickets}/1/reply`, { as: 'cut' })
  expect(await shop.invoke('support:ticket:reply', { id: ticket!.id, message: 'E agora?' })).toMatchObject({
    queued: true,
  })
  dead()
  resetCloudRequests()
  inCloud()[0]!.status = 'closed'
  await flushSupportOutbox()
  await flushSupportOutbox()
  expect(shop.pushes.filter(({ channel }) => channel === 'notification:center')).toMatchObject([
    { payload: { body: expect.stringMatching(/já foi encerrado.* • “E agora\?”$/), route: '/suporte' } },
  ])
  expect(await list()).toMatchObject({ pending: 1, leaving: 0 })
})

test('several who ask for a run share it', async () => {
  create()
  const runs = await Promise.all([flushSupportOutbox(), flushSupportOutbox(), list()])
  expect(runs[0]).toEqual(runs[1])
  expect(inCloud()).toHaveLength(1)
})

test('the chat opens with the published number, whoever asks', async () => {
  const open = () => shop.invoke('support:open')
  expect(await open()).toMatchObject({ whatsapp: '551155500199' })
  expect(shop.desktop.opened.at(-1)).toMatch(/^https:\/\/wa\.me\/551155500199\?text=Suporte/)
  for (const [written, number] of [
    ['(55) 99123-4567', '5555991234567'],
    ['0055 11 98765-4321', '5511987654321'],
  ]) {
    statement(shop.db, "UPDATE settings SET value = ? WHERE key = 'support_whatsapp'").run(written)
    expect(await open()).toMatchObject({ whatsapp: number })
  }
})
