/*
 * Lets a new till join a shop of 30 products and follows its first login: refused while the
 * catalog can't be read, unfinished until the copy is here, and possible without a network
 * afterwards.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { type Company, openCompany } from '../../../tests/company'
import { julianaPin, ritaPin } from '../../../tests/shop'

const modules = () => import('../../sale/sale-fixtures')
let company: Company<Awaited<ReturnType<typeof modules>>>
afterEach(() => company.close())

type Told = { message: string; progress?: { stage: string; current: number; total: number } }

test('a second till gets the whole shop before anybody works on it, and why not is told', async () => {
  company = await openCompany({ computers: 1, modules })
  const [host] = company.computers
  host!.login(ritaPin)
  for (let at = 1; at <= 30; at++) host!.modules.stockProduct({ name: `Produto ${at}`, price: at })
  await host!.exchange()

  const till = await company.join({ asNew: true })
  const undo = company.cloud.when('/api/sync/catalog/pull', { status: 400, body: { error: 'Em manutenção' } })
  await expect(till.enter(julianaPin)).rejects.toThrow('Em manutenção')
  expect(till.state.currentOperator).toBeNull()
  undo()

  const entering = till.enter(julianaPin)
  // Catches the short phase in which the operator is already noted but the login hasn't ended,
  // hence the check every millisecond. A page that asks now must still hear of nobody.
  await vi.waitFor(() => expect(till.state.currentOperator).not.toBeNull(), { interval: 1 })
  expect(await till.invoke('operator:current'), 'a page that is loaded anew meanwhile').toBeNull()
  expect(await entering).toMatchObject({ loginSync: { status: 'completed' } })
  expect(await till.invoke('operator:current')).toMatchObject({ name: 'Juliana' })
  const count = () => till.db.prepare('SELECT count(*) FROM products WHERE active = 1').pluck().get()
  expect(count()).toBe(30)
  const told = till.pushes.filter(({ channel }) => channel === 'sync:login-state').map(({ payload }) => payload as Told)
  // Only the last message of this stage has to show the full count; earlier ones may tell of a
  // part.
  expect(told.filter(({ progress }) => progress?.stage === 'products_download').at(-1)?.progress).toMatchObject({
    current: 30,
    total: 30,
  })

  // The copy is complete by now, so the same PIN must do without the cloud.
  till.offline(true)
  await till.invoke('operator:logout')
  expect(await till.enter(julianaPin)).toMatchObject({ name: 'Juliana' })
}, 30_000)
