/*
 * Runs two computers of one company, a Host and a till, against the same cloud and checks whose
 * account a customer would pay into. Keys are decided at either computer or in the cloud,
 * sometimes with the till offline, and synchronization then has to make both agree on the newest.
 * The payee is read out of a real charge code rather than the settings, so the tests cover what is
 * sold with.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type Company, type Computer, openCompany } from '../../../tests/company'
import { ritaPin } from '../../../tests/shop'

const modules = async () => ({
  ...(await import('../../sync/cycle/everything')),
  ...(await import('../../sync/people/host-master')),
})
type Modules = Awaited<ReturnType<typeof modules>>

let company: Company<Modules>
let host: Computer<Modules>
let till: Computer<Modules>
beforeEach(async () => {
  company = await openCompany({ computers: 2, modules })
  ;[host, till] = company.computers as [Computer<Modules>, Computer<Modules>]
  for (const computer of company.computers) computer.login(ritaPin)
})
afterEach(() => company.close())

/**
 * The name before the @ is what payee reads back out of the charge code, so it must consist of
 * lower-case letters.
 */
const keyOf = (name: string) => ({ pixKey: `${name}@loja.test`, keyType: 'email' })
const save = (computer: Computer<Modules>, name: string) => computer.invoke('integration:pix-manual:save', keyOf(name))
/** Whose account a customer at that computer pays into. */
async function payee(computer: Computer<Modules>): Promise<string> {
  const { copyPaste } = await computer.invoke('pix:create', { amountCents: 100, provider: 'manual' })
  // Gives an empty name when the code carries no such address, so the comparison shows the
  // mismatch.
  return /([a-z]+)@loja\.test/.exec(copyPaste)?.[1] ?? ''
}
const payees = async () => [await payee(host), await payee(till)]
const exchange = async () => {
  // Two rounds, because the Host goes first: what the till brings in the first round reaches the
  // Host in the second.
  for (const { modules } of [host, till, host, till]) await modules.forceSynchronizeEverything()
}

test('customers pay into the account that the owner named last, wherever that was', async () => {
  await save(host, 'antiga')
  await exchange()
  expect(await payees()).toEqual(['antiga', 'antiga'])

  company.cloud.decidePix(company.account, { manualPix: keyOf('portal') })
  await till.invoke('payment-config:status')
  expect(await payee(till)).toBe('portal')
  await exchange()
  expect(await payees()).toEqual(['portal', 'portal'])

  // What the Host holds of before must not come back with its copy.
  await save(till, 'caixa')
  await till.invoke('integration:pix-mode:save', { mode: 'manual' })
  host.db.exec("UPDATE payment_methods SET fee_percent = 1 WHERE kind = 'pix'")
  await exchange()
  expect(await payees()).toEqual(['caixa', 'caixa'])
})

test('what a till decided alone counts from then, not from when it is heard', async () => {
  till.offline(true)
  await save(till, 'cedo')
  const hourAgo = new Date(Date.now() - 3_600_000).toISOString()
  // Dates the decision 3,600,000 ms back. It is sent as an age of about one hour, so the portal's
  // key, decided just now, is the newer one.
  till.db.prepare("UPDATE settings SET value = ? WHERE key = 'pix_key_unsent'").run(hourAgo)
  company.cloud.decidePix(company.account, { manualPix: keyOf('portal') })
  till.offline(false)
  await exchange()
  expect(await payees()).toEqual(['portal', 'portal'])

  till.offline(true)
  company.cloud.decidePix(company.account, { manualPix: keyOf('outra') })
  // Now the till decides after the portal, and its small age wins although the cloud hears of it
  // later.
  await save(till, 'depois')
  till.offline(false)
  await exchange()
  expect(await payees()).toEqual(['depois', 'depois'])
})

test('a key that the cloud refuses is told, and the owner’s next one reaches that till', async () => {
  company.cloud.decidePix(company.account, { manualPix: keyOf('antiga') })
  await till.invoke('payment-config:status')
  const error = 'Esta chave Pix pertence a outra empresa.'
  company.cloud.when('/api/integrations/pix-manual', { status: 422, body: { error }, once: true })
  expect(await save(till, 'alheia')).toMatchObject({ synced: false, warning: expect.stringContaining(error) })
  expect(till.desktop.notices).toContainEqual(expect.objectContaining({ body: `Chave PIX: ${error}` }))
  // The refused key was already stored here. Giving up cleared the waiting mark and pix_version,
  // so this status call fetches the cloud's key again and puts it back.
  await till.invoke('payment-config:status')
  expect(await payee(till)).toBe('antiga')

  company.cloud.decidePix(company.account, { manualPix: keyOf('portal') })
  await till.invoke('payment-config:status')
  expect(await payee(till)).toBe('portal')
})

test('the Host’s copy of the payment methods leaves the PIX that was chosen', async () => {
  company.account.connectedProviders = ['mercadopago']
  await host.invoke('payment-config:status')
  await save(till, 'loja')
  await till.invoke('integration:pix-mode:save', { mode: 'manual' })
  host.db.exec("UPDATE payment_methods SET fee_percent = 1 WHERE kind = 'pix'")
  await host.modules.syncHostMasterData()
  await till.modules.syncHostMasterData()
  const offered = "SELECT code, fee_percent FROM payment_methods WHERE kind = 'pix' AND active = 1"
  // The fee of 1 arrived from the Host, while pix_manual is still the one active method: the copy
  // brings the fee but not the Host's choice.
  expect(till.db.prepare(offered).raw().all()).toEqual([['pix_manual', 1]])
})
