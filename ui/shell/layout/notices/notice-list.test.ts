import { expect, test } from 'vitest'
import {
  addFailure,
  addPushed,
  alertOf,
  alertToShow,
  inPassing,
  mayPass,
  mergeAlerts,
  mergeImportant,
  type Notice,
  passingType,
  pushedNotice,
} from './notice-list'

const now = new Date('2026-03-14T15:00:00.000Z')
const push = (payload: object, at = now) => pushedNotice(payload, at)
const later = (minutes: number) => new Date(now.getTime() + minutes * 60_000)

test.each([
  ['the same within two minutes', 'Novo pedido', 1, 1],
  ['the same after two minutes', 'Novo pedido', 3, 2],
  ['the tax office within ten minutes', 'Rejeição 656', 9, 1],
  ['the tax office after ten minutes', 'Rejeição 656', 11, 2],
])('%s', (_, message, minutes, count) => {
  const first = addPushed([], push({ message }), now.getTime())
  const moment = later(minutes)
  expect(addPushed(first, push({ message }, moment), moment.getTime())).toHaveLength(count)
})

test('a failure is listed once', () => {
  const once = addFailure([], 'Sem papel', now)
  expect(addFailure(once, 'Sem papel', later(60))).toBe(once)
})

test('in passing, too, a notice says which order it speaks of, and is listed once', () => {
  const refused = push({
    title: 'Pedido WEB-7 foi cancelado',
    message: 'O cliente cancelou este pedido.',
    type: 'error',
  })
  expect(inPassing(refused)).toBe('Pedido WEB-7 foi cancelado • O cliente cancelou este pedido.')
  expect(addFailure([refused], inPassing(refused), now)).toHaveLength(1)
  expect(inPassing(push({ message: 'Venda salva' }))).toBe('Venda salva')
})

test('what customers owe is no good news, and at the till nobody else reads it', () => {
  const debts = push({ message: '12 parcela(s) vencida(s)', type: 'warning', category: 'receivable' })
  expect([passingType(debts), mayPass(debts, true), mayPass(debts, false)]).toEqual(['warning', false, true])
  const task = (title: string) => push({ message: `Lembrete: ${title}`, type: 'warning', category: 'reminder' })
  expect(mayPass(task('Cobrar dívida • João da Silva'), true)).toBe(false)
  expect(mayPass(task('Ligar para o fornecedor'), true)).toBe(true)
})

test('alerts keep what was read and stand among the others by their time', () => {
  const order: Notice = push({ id: 'a', message: 'Novo pedido' })
  const rows = [{ id: 7, title: 'Manutenção', updated_at: later(5).toISOString(), severity: 'DANGER' }]
  const merged = mergeAlerts([order], rows, new Set(), now)
  expect(merged.map(({ title, type, read }) => [title, type, read])).toEqual([
    ['Manutenção', 'error', false],
    ['QuorvoOnline', 'info', false],
  ])
  const read = merged.map(notice => ({ ...notice, read: true }))
  expect(mergeAlerts(read, rows, new Set(), now)[0]?.read).toBe(true)
  expect(mergeAlerts([], rows, new Set([merged[0]!.id]), now)[0]?.read).toBe(true)
  expect(mergeAlerts(merged, [], new Set(), now)).toEqual([order])
})

test('an alert that was put away stays away when it is read again, until the administration changes it', () => {
  const read = (minutes: number) => [
    { id: 7, title: 'Manutenção', updated_at: later(minutes).toISOString() },
    { id: 8, title: 'Novidades', updated_at: now.toISOString() },
  ]
  const putAway = new Set([alertOf(read(0)[0]).id])
  expect(alertToShow(read(0).map(alertOf), putAway)?.title).toBe('Novidades')
  expect(alertToShow(read(5).map(alertOf), putAway)?.title).toBe('Manutenção')
})

test('important notices replace their older selves, never what happened here or what the administration says', () => {
  const live = push({ message: 'Venda salva' })
  const alert = push({ id: 'platform-7', category: 'platform' })
  const rows = [{ id: 4, title: 'Conta vence hoje', category: 'payable' }]
  const merged = mergeImportant([live, push({ id: '3' }), alert], rows, now)
  expect(merged.map(({ id }) => id)).toEqual([live.id, alert.id, '4'])
})

test('two orders are two notices, whatever their customers are called', () => {
  const order = (id: number) => push({ id: `online-order-${id}`, category: 'order', message: 'Ana • Entrega' })
  const list = [order(1), order(2), order(2)].reduce(
    (list, notice) => addPushed(list, notice, now.getTime()),
    [] as readonly Notice[],
  )
  expect(list.map(({ id }) => id)).toEqual(['online-order-2', 'online-order-1'])
})
