import { createHash } from 'node:crypto'
import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'
import { afterEach, expect, test, vi } from 'vitest'
import { type Company, openCompany } from '../../../tests/company'
import { julianaPin, ritaPin } from '../../../tests/shop'

const modules = async () => ({
  ...(await import('../../sale/sale-fixtures')),
  ...(await import('../local-backup')),
  ...(await import('../key/envelope')),
  ...(await import('../../database/files/staged-restore')),
  ...(await import('../../frame/settings')),
  ...(await import('../../database/connection')),
  ...(await import('../../returns/money/sale-detail')),
})
let company: Company<Awaited<ReturnType<typeof modules>>>
type Computer = (typeof company.computers)[number]
afterEach(() => company.close())

const all = (computer: Computer, sql: string) => computer.db.prepare(sql).raw().all()
const sell = (computer: Computer, id = 1) =>
  computer.invoke('sales:create', { items: [{ id, quantity: 1 }], payments: [computer.modules.cash(10)] })
const exchange = async () => {
  for (const round of [1, 2])
    for (const computer of company.computers) await computer.exchange({ forceFull: round === 2 })
}
/** The new start comes by itself; here the test does it. */
async function restore(computer: Computer, request: object): Promise<object> {
  const result = await computer.invoke('backup:restore', { pin: ritaPin, ...request })
  await computer.kill()
  computer.login(ritaPin)
  return result
}

test('yesterday is put back with the drawer open, and today’s sales are fetched again: each is there once', async () => {
  company = await openCompany({ computers: 2, modules })
  const [host, till] = company.computers as [Computer, Computer]
  host.modules.stockProduct({ name: 'Pão', price: 10, stock: 100 })
  for (const computer of [host, till]) computer.login(ritaPin)
  await host.invoke('cash:open', { openingAmount: 100 })
  await exchange()
  await sell(host)
  const yesterday = await host.modules.createLocalBackup('manual', false)
  await sell(host)
  await exchange()
  // The cloud has not heard of this one.
  await sell(host)

  const restored = await restore(host, { backupId: yesterday.fileName })
  expect(restored).toMatchObject({ ok: true, restarting: true, message: expect.stringContaining('reiniciado') })
  expect(all(host, 'SELECT count(*) FROM sales')).toEqual([[1]])
  await sell(host)
  await sell(host)
  await exchange()

  const preventive = host.modules.localBackupRows().find(({ backupType }) => backupType === 'pre_update')!
  expect(await restore(host, { backupId: preventive.id, groups: ['sales'] })).toMatchObject({
    selective: { tables: expect.arrayContaining([{ table: 'sales', rows: 2 }]) },
  })
  await exchange()
  await exchange()
  expect(all(host, 'SELECT count(*), count(DISTINCT sync_uuid), count(DISTINCT number) FROM sales')).toEqual([
    [5, 5, 5],
  ])
  expect(all(host, 'SELECT count(*) FROM host_sales544')).toEqual([[0]])
  expect(company.account.sales.size).toBe(5)
  for (const computer of [host, till]) expect(all(computer, 'SELECT stock FROM products')).toEqual([[95]])
})

test('what was paid and spent today is paid and spent when today is fetched again', async () => {
  company = await openCompany({ computers: 1, modules })
  const [host] = company.computers as [Computer]
  host.offline(true)
  host.login(ritaPin)
  host.modules.stockProduct({ name: 'Pão', price: 10, stock: 100 })
  await host.invoke('cash:open', { openingAmount: 100 })
  const buy = (sale: object) =>
    host.invoke('sales:create', { items: [{ id: 1, quantity: 4 }], payments: [host.modules.cash(40)], ...sale })
  await buy({
    payments: [{ methodCode: 'credit_store', amount: 40 }],
    ...{ saveCustomer: true, customerName: 'Ana' },
    creditTerms: { adminPin: ritaPin, installments: 2, dueDays: 30, interestPercent: 0 },
  })
  const { id: returned } = (await buy({ customerId: 1 })) as { id: number }
  const items = [{ saleItemId: host.modules.saleReturnDetail(returned).items[0]!.id!, quantity: 2 }]
  const asked = { saleId: returned, creditDisposition: 'credit', items, pin: ritaPin } as const
  const { quoteHash } = await host.invoke('returns:financial-quote', asked)
  const { detail } = await host.invoke('returns:create', { ...asked, financialReturn: true, customerId: 1, quoteHash })
  host.db.exec(`INSERT INTO service_quotes (quote_number, customer_name, public_token, created_at, updated_at)
    VALUES ('Q1', 'Ana', 't', 'x', 'x')`)
  const { fileName } = await host.modules.createLocalBackup('manual', false)

  const { code } = detail.financial!
  const { token } = await host.invoke('customer-credit:authorize', { customerId: 1, maxAmount: 100, code: code! })
  const credit = { methodCode: 'customer_credit', amount: 20, creditAuthorizationToken: token }
  const paidBy = { ...credit, externalPaymentId: `credit-authorized-${token.slice(-8)}` }
  const { id: spent } = (await buy({ items: [{ id: 1, quantity: 2 }], payments: [paidBy] })) as { id: number }
  host.db.exec(`UPDATE service_quotes SET sale_id = ${spent}, converted_at = 'now'`)
  await host.invoke('credit:receive', { installmentId: 1, amount: 15, pin: ritaPin, paymentMethod: 'Pix' })
  const money = () =>
    [
      'SELECT credit_balance, store_credit_balance FROM customers',
      'SELECT amount, paid_amount, status FROM credit_installments',
      "SELECT amount, paid_amount, status FROM accounts WHERE type = 'receivable'",
      'SELECT status, balance_cents FROM customer_credit_vouchers447',
      'SELECT sale_id, converted_at FROM service_quotes',
      'SELECT receipt_number FROM credit_payments',
      'SELECT balance_after FROM customer_store_credit_movements',
      'SELECT number, total FROM sales ORDER BY id',
    ].map(sql => all(host, sql))
  const today = money()
  await restore(host, { backupId: fileName })
  expect(money()).not.toEqual(today)
  const preventive = host.modules.localBackupRows().find(({ backupType }) => backupType === 'pre_update')!
  await restore(host, { backupId: preventive.id, groups: ['sales'] })
  expect(money()).toEqual(today)
})

test('a new computer works on with the copy of a dead one, under its own name, and as the Host too', async () => {
  company = await openCompany({ computers: 2, modules })
  const [dead, till] = company.computers as [Computer, Computer]
  const [bread] = [dead.modules.stockProduct({ name: 'Pão', price: 10, stock: 100 })]
  for (const computer of [dead, till]) computer.login(ritaPin)
  await dead.invoke('cash:open', { openingAmount: 100 })
  await till.invoke('cash:open', { openingAmount: 100 })
  dead.db.exec("INSERT INTO customers (name, phone, created_at, updated_at) VALUES ('Ana', '11987654321', 'then', 'x')")
  await exchange()
  await sell(dead, bread)
  dead.db.exec(`INSERT INTO stock_adjustments (product_id, quantity, reason, created_at) VALUES (${bread}, -2, 'Quebra', 'x');
    UPDATE products SET stock = stock - 2 WHERE id = ${bread}`)
  const { filePath } = await dead.modules.createLocalBackup('manual', false)
  // What the copy calls unsent has long arrived.
  await exchange()
  dead.stop()

  const fresh = await company.join()
  fresh.login(ritaPin)
  const nameOf = (computer: Computer) => computer.modules.getSetting('device_fingerprint')
  const own = [nameOf(fresh), fresh.role, fresh.modules.getSetting('auth_token')]
  fresh.desktop.answers.push([filePath])
  await restore(fresh, {})
  expect([nameOf(fresh), fresh.role, fresh.modules.getSetting('auth_token')]).toEqual(own)
  expect(own[0]).not.toBe(nameOf(till))
  expect(all(fresh, 'SELECT count(*) FROM sales')).toEqual([[1]])

  const live = [fresh, till]
  const share = async () => {
    for (const computer of [...live, ...live]) await computer.exchange()
  }
  await share()
  await fresh.invoke('cash:open', { openingAmount: 50 })
  await sell(fresh, bread)
  await share()
  company.cloud.moveHost(company.account, fresh.modules.getSetting('cloud_device_id'))
  await share()
  expect([fresh.role, till.role]).toEqual(['host', 'terminal'])
  await sell(fresh, bread)
  await sell(till, Number(all(till, 'SELECT id FROM products').flat()[0]))
  await share()
  for (const computer of live) {
    expect(all(computer, 'SELECT name, stock FROM products')).toEqual([['Pão', 94]])
    expect(all(computer, 'SELECT name FROM customers WHERE active = 1')).toEqual([['Ana']])
  }
  expect(company.account.sales.size).toBe(4)
  // What the dead one sold is in the new Host's own books, and the company's copy doesn't show it again.
  await share()
  expect(all(fresh, 'SELECT count(*) FROM sales s JOIN host_sales544 h ON h.number = s.number')).toEqual([[0]])
})

test('a copy comes back from the cloud, sealed ones with their key, and a damaged one changes nothing', async () => {
  company = await openCompany({ computers: 1, modules })
  const [host] = company.computers as [Computer]
  host.login(ritaPin)
  host.modules.stockProduct({ name: 'Pão', price: 10, stock: 100 })
  await host.invoke('cash:open', { openingAmount: 100 })
  await sell(host)
  await host.modules.createLocalBackup()
  const kept = company.account.backups![0]!
  const as = (bytes: Buffer, more: object = {}) => ({
    ...{ ...kept, contentBase64: bytes.toString('base64') },
    ...{ sha256: createHash('sha256').update(bytes).digest('hex'), ...more },
  })
  const packed = Buffer.from(kept.contentBase64, 'base64')
  const key = 'chave-do-computador-antigo-0000000000000001'
  const sealed = host.modules.encryptPrivateBackup(packed, key)
  const before = readdirSync(host.modules.backupDirectory())
  const ask = (request: object = {}) =>
    host.invoke('backup:restore-cloud', { pin: ritaPin, id: kept.id, groups: ['sales'], ...request })
  for (const [copy, request, refusal] of [
    [kept, { id: '' }, 'Selecione um backup Cloud.'],
    [kept, { id: '../../segredo' }, 'não existe mais'],
    [{ ...kept, sha256: 'f'.repeat(64) }, {}, 'O backup chegou corrompido.'],
    [as(packed.subarray(0, 5000)), {}, 'O backup chegou corrompido.'],
    [as(Buffer.alloc(0)), {}, 'O Cloud não retornou o conteúdo do backup.'],
    [as(gzipSync('<html>')), {}, 'não é um banco SQLite válido'],
    [as(sealed), { recoveryKey: `${key}2` }, 'A chave de recuperação não pertence a este backup.'],
  ] as const) {
    company.account.backups = [copy]
    await expect(ask(request), refusal).rejects.toThrow(refusal)
  }
  expect(readdirSync(host.modules.backupDirectory())).toEqual(before)

  company.account.backups = [as(sealed)]
  host.db.exec('DELETE FROM sale_items; DELETE FROM sale_payments; DELETE FROM sales')
  expect(await ask({ recoveryKey: key })).toMatchObject({ ok: true, selective: { groups: ['sales'] } })
  expect(all(host, 'SELECT count(*) FROM sale_items')).toEqual([[1]])
  expect(readdirSync(host.modules.restoreStagingFolder())).toEqual([])
})

test('a damaged copy gives back what can still be read of it, once somebody has read what is missing', async () => {
  company = await openCompany({ computers: 1, modules })
  const [host] = company.computers as [Computer]
  host.login(ritaPin)
  const add = host.db.prepare("INSERT INTO vendors (name, created_at, updated_at) VALUES (?, '', '')")
  host.db.transaction(() => {
    for (let id = 1; id <= 400; id++) add.run(`Ana ${id}`)
  })()
  const copy = join(host.modules.backupDirectory(), 'rasgada.db')
  host.db.prepare('VACUUM INTO ?').run(copy)
  const db = new host.modules.PdvDatabase(copy)
  const leaves = "SELECT pageno FROM dbstat WHERE name = 'vendors' AND pagetype = 'leaf' ORDER BY path"
  const page = db.prepare<[], number>(leaves).pluck().all()[1]!
  db.close()
  writeFileSync(copy, readFileSync(copy).fill(7, (page - 1) * 4096, page * 4096))
  host.db.exec('DELETE FROM vendors')

  const request = { pin: ritaPin, backupId: 'rasgada.db' }
  expect(await host.invoke('backup:restore', request)).toEqual({ canceled: true })
  expect(host.desktop.dialogs.at(-1)?.options.detail).toContain('Não foi possível ler tudo em')
  host.desktop.answers.push(1)
  await restore(host, request)
  const [[count]] = all(host, 'SELECT count(*) FROM vendors') as [[number]]
  expect(count).toBeGreaterThan(250)
  expect(count).toBeLessThan(400)
  expect(host.db.pragma('integrity_check', { simple: true })).toBe('ok')
})

test('who may not, or has nothing to restore, reads a sentence, and not even a copy was made', async () => {
  company = await openCompany({ computers: 1, modules })
  const [host] = company.computers as [Computer]
  host.login(ritaPin)
  const { fileName } = await host.modules.createLocalBackup('manual', false)
  const folder = host.modules.backupDirectory()
  writeFileSync(join(folder, 'texto.db'), 'nada')
  const foreign = host.db.prepare('VACUUM INTO ?')
  foreign.run(join(folder, 'outra.db'))
  foreign.run(join(folder, 'rasgada.db'))
  const other = new host.modules.PdvDatabase(join(folder, 'outra.db'))
  other.exec("UPDATE settings SET value = 'outra' WHERE key = 'tenant_id'")
  other.close()
  const program = new host.modules.PdvDatabase(join(folder, 'programa.db'))
  program.exec('CREATE TABLE musicas (nome)')
  program.close()
  const torn = readFileSync(join(folder, 'rasgada.db'))
  writeFileSync(join(folder, 'rasgada.db'), torn.fill(7, 100))
  const before = readdirSync(folder)
  const ask = (request: object) => host.invoke('backup:restore', { pin: ritaPin, backupId: fileName, ...request })
  for (const [request, refusal] of [
    [{ pin: '' }, 'Informe o PIN'],
    [{ pin: julianaPin }, 'não possui autorização'],
    [{ pin: '9999' }, 'inválido'],
    [{ backupId: '../../quorvo.db' }, 'Backup local não encontrado.'],
    [{ backupId: 'texto.db' }, 'não é um banco SQLite válido'],
    [{ backupId: 'rasgada.db' }, 'falhou na verificação de integridade'],
    [{ backupId: 'outra.db' }, 'não foi identificado como pertencente'],
    [{ backupId: 'programa.db' }, 'não foi identificado como pertencente'],
    [{ groups: ['nada'] }, 'Escolha ao menos um grupo'],
  ] as const)
    await expect(ask(request), refusal).rejects.toThrow(refusal)
  expect(await ask({ backupId: '' })).toEqual({ canceled: true })
  host.desktop.answers.push([host.state.databasePath])
  await expect(ask({ backupId: '' })).rejects.toThrow('em uso')
  expect(readdirSync(folder)).toEqual(before)
  expect(host.desktop.ended).toBeNull()

  const first = ask({ groups: ['sales'] })
  await expect(ask({})).rejects.toThrow('já está em andamento')
  await first
  await expect(ask({})).rejects.toThrow('já está em andamento')
  await vi.waitFor(() => expect(host.desktop.ended).toEqual({ code: 0, startAgain: true }), 3000)
})
