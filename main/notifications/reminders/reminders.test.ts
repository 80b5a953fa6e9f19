/*
 * Covers reminders from saving to telling: the date rules alone, then the channels, the rights and
 * the notices. The shop's clock is fixed and moved by hand, and `notifyOperationalAlerts` is
 * called directly in place of its regular run. `open` shows what the list still holds and `told`
 * what reached the desktop, so most tests compare these two after each step.
 */
import { afterEach, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'
import { notifyOperationalAlerts } from '../alerts'
import { scheduleNextReminder } from './next-due'

let shop: Shop
afterEach(() => shop.close())

/** Ten in the morning in São Paulo, on a Tuesday. */
const at = '2026-03-10T13:00:00.000Z'
/**
 * Valid as it stands; tests spread it and override only the field they are about.
 */
const task = { title: 'Fornecedor', dueAt: at, repeatRule: 'weekly' }
const open = async () => (await shop.invoke('reminders:list')).map(({ title, due_at }) => [title, due_at])
const told = () => shop.desktop.notices.map(({ body }) => body)

// In the second row the shop's clock says 31 January, 22:00. February has no 31st, so the rule
// runs over to 3 March, and 22:00 there is 01:00 UTC on the 4th. An unknown rule and an unreadable
// date both give null.
test.each([
  ['daily', '2026-12-31T23:30:00.000Z', '2027-01-01T23:30:00.000Z'],
  // Midnight has passed in London, and not in the shop.
  ['monthly', '2026-02-01T01:00:00.000Z', '2026-03-04T01:00:00.000Z'],
  ['monthly', '2028-01-31T13:00:00.000Z', '2028-03-02T13:00:00.000Z'],
  // The summer time of 2018 began in between: nine o'clock stays nine o'clock.
  ['weekly', '2018-10-31T12:00:00.000Z', '2018-11-07T11:00:00.000Z'],
  ['none', at, null],
  ['yearly', at, null],
  ['daily', 'amanhã', null],
])('%s after %s', async (repeat_rule, due_at, next) => {
  // The shop is opened first because the calculation asks for its time zone.
  shop = await openShop()
  expect(scheduleNextReminder({ due_at, repeat_rule })).toBe(next)
})

test('a task that repeats is followed once, however often it is pressed', async () => {
  shop = await openShop({ at, login: ritaPin })
  // A time without a zone is read on the shop's clock: 10:00 there is 13:00 UTC.
  const [{ id } = { id: 0 }] = await shop.invoke('reminders:save', { ...task, dueAt: '2026-03-10T10:00' })
  // Completed two days late, and the next one still falls on the 17th: the week counts from the
  // due date, not from the day it was done.
  shop.clock.advance(2 * 86_400_000)
  await shop.invoke('reminders:complete', { id })
  // The reply holds the finished task and its one follower; a second press adds no third.
  expect(await shop.invoke('reminders:complete', { id })).toHaveLength(2)
  expect(await open()).toEqual([['Fornecedor', '2026-03-17T13:00:00.000Z']])

  // Saving a completed task with a new date opens it again, beside its follower.
  await shop.invoke('reminders:save', { id, ...task, title: 'Outro dia', dueAt: '2026-03-15T13:00:00.000Z' })
  expect(await open()).toEqual([
    ['Outro dia', '2026-03-15T13:00:00.000Z'],
    ['Fornecedor', '2026-03-17T13:00:00.000Z'],
  ])
  await shop.invoke('reminders:delete', { id })
  expect(await open()).toHaveLength(1)
  // Once deleted, a task can be neither completed nor brought back by saving under its old id.
  for (const late of [shop.invoke('reminders:complete', { id }), shop.invoke('reminders:save', { id, ...task })])
    await expect(late).rejects.toThrow('Lembrete não encontrado.')
})

// Impossible dates, hours and offsets are refused, not rolled over to the next valid moment.
test.each([
  [{ title: '  ' }, 'Informe o título.'],
  [{ dueAt: '2026-02-31T10:00' }, 'Informe data e horário.'],
  [{ dueAt: '2026-02-28T25:00' }, 'Informe data e horário.'],
  [{ dueAt: '2026-02-28T10:00:00+99:99' }, 'Informe data e horário.'],
  [{ dueAt: undefined }, 'Informe data e horário.'],
])('with %j nothing is stored', async (wrong, message) => {
  shop = await openShop({ at, login: ritaPin })
  await expect(shop.invoke('reminders:save', { ...task, ...wrong })).rejects.toThrow(message)
  expect(await open()).toEqual([])
})

test('what customers owe is told to those who look after the money', async () => {
  shop = await openShop({ at, login: ritaPin })
  shop.db
    .prepare(
      `INSERT INTO reminders (title, due_at, route, source, created_at, updated_at)
       VALUES ('Cobrar dívida • Ana', @at, '/fiados', 'credit_debt', @at, @at)`,
    )
    .run({ at })
  const notices = async () => (await shop.invoke('notifications:important')).rows
  shop.login(julianaPin)
  notifyOperationalAlerts()
  // Nothing in the list, the feed or on the desktop while Juliana is logged in.
  expect([await open(), await notices(), told()]).toEqual([[], [], []])
  expect(await shop.invoke('reminders:delete', { id: 1 })).toEqual([])

  shop.login(ritaPin)
  // That the task is told now shows two things: Juliana's delete left the row in place, and her
  // earlier run did not mark it as told.
  notifyOperationalAlerts()
  expect(told()).toEqual(['• Cobrar dívida • Ana'])
  expect(await notices()).toEqual([expect.objectContaining({ id: 'reminder-1', route: '/fiados' })])
})

test('all that is due is told in one notice, once, and again when it was put on another hour', async () => {
  shop = await openShop({ at, login: julianaPin })
  for (let number = 1; number <= 6; number++)
    await shop.invoke('reminders:save', { title: `Tarefa ${number}`, dueAt: `2026-03-10T13:0${number}:00Z` })
  // It is 13:00 and the first task is due at 13:01, so nothing is told yet.
  notifyOperationalAlerts()
  expect(told()).toEqual([])
  shop.clock.advance(10 * 60_000)
  notifyOperationalAlerts()
  // The second run stays silent, because `notified_at` is now later than each due time.
  notifyOperationalAlerts()
  expect(told()).toEqual(['• Tarefa 1\n• Tarefa 2\n• Tarefa 3\n• Tarefa 4\n+ 2 lembrete(s)'])
  // One notice stands for six tasks, and a press on it leads to the earliest.
  shop.desktop.notices[0]!.click()
  expect(shop.pushes.at(-1)).toEqual({ channel: 'navigate:route', payload: '/lembretes?detail=1' })

  // Told at 13:10 and now due at 14:00: the mark is older than the due time again, which makes the
  // task new without clearing anything.
  await shop.invoke('reminders:save', { id: 2, title: 'Tarefa 2', dueAt: '2026-03-10T14:00:00Z' })
  notifyOperationalAlerts()
  expect(told()).toHaveLength(1)
  // Brings the clock to exactly 14:00; a task counts as due in that very moment.
  shop.clock.advance(50 * 60_000)
  notifyOperationalAlerts()
  expect(told().slice(1)).toEqual(['• Tarefa 2'])
})

test('where the system has no notices the program tells whoever logs in, once', async () => {
  shop = await openShop({ at, login: ritaPin })
  shop.desktop.noticesSupported = false
  await shop.invoke('reminders:save', task)
  await shop.invoke('operator:logout')
  const inside = () => shop.pushes.filter(({ channel }) => channel === 'notification:center')
  notifyOperationalAlerts()
  // With nobody logged in there is no one to tell, and the task stays unmarked, so the next run
  // with an operator still finds it.
  expect(inside()).toEqual([])
  shop.login(julianaPin)
  notifyOperationalAlerts()
  notifyOperationalAlerts()
  expect(inside()).toEqual([
    { channel: 'notification:center', payload: expect.objectContaining({ message: 'Lembrete: Fornecedor' }) },
  ])
})

test('goods that expire are told once a day', async () => {
  shop = await openShop({ at, login: ritaPin })
  const insert = shop.db.prepare(
    `INSERT INTO products (name, price, stock, expiration_date, created_at, updated_at) VALUES ('', 1, 1, ?, '', '')`,
  )
  // Yesterday counts as expired, today as still to expire, and 20 April lies 41 days off, outside
  // the 30 days of the alert.
  for (const date of ['2026-03-09', '2026-03-10', '2026-04-20']) insert.run(date)
  notifyOperationalAlerts()
  // An hour later it is the same business day, so the second run adds nothing.
  shop.clock.advance(3_600_000)
  notifyOperationalAlerts()
  expect(told()).toEqual(['1 vencido(s) e 1 a vencer em até 30 dias.'])
  // A new business day no longer matches the stored date, and the goods are told again.
  shop.clock.advance(86_400_000)
  notifyOperationalAlerts()
  expect(told()).toHaveLength(2)
})
