import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { julianaPin, ritaPin, type Shop } from '../../../tests/shop'
import { notesOf, openFiscalTill, sellWithNote } from '../../fiscal/issue/issue-fixtures'
import { state } from '../../frame/state'
import { openTill } from '../../sale/sale-fixtures'
import { cancelSaleAuthoritatively } from './cancel'
import { cancel, reader, sellOnCredit, sellTwo } from './cancel-fixtures'

let shop: Shop
let read: ReturnType<typeof reader>
afterEach(() => shop.close())

const stock = () => read.value('SELECT stock FROM products')
const sale = (id: number) =>
  read.one(`SELECT status, payment_status, cancelled_by, cancellation_reason FROM sales WHERE id = ${id}`)
/** Everything but the audit trail and the settings, to see that nothing changed. */
const everything = () => {
  const tables = read.all(
    "SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT IN ('audit_logs', 'settings')",
  )
  return tables.map(({ name }) => [name, read.all(`SELECT * FROM "${name}"`)])
}

describe('a sale paid at once', () => {
  beforeEach(async () => {
    shop = await openTill()
    read = reader(shop)
  })

  test('is taken back whole, and once', async () => {
    const { id } = await sellTwo(shop)
    const [first, second] = await Promise.all([
      cancel(shop, id, { reason: '  O cliente \n devolveu  tudo ' }),
      cancel(shop, id),
    ])
    expect(first).toMatchObject({ ok: true, saleId: id, fiscal: null, credit: null })
    expect(second).toEqual({ ok: true, saleId: id, alreadyCancelled: true })
    expect(stock()).toBe(10)
    expect(sale(id)).toEqual({
      status: 'cancelled',
      payment_status: 'cancelled',
      cancelled_by: 1,
      cancellation_reason: 'O cliente devolveu tudo',
    })
    expect(await shop.invoke('sales:cancel-preview', { saleId: id })).toMatchObject({ alreadyCancelled: true })
    expect(read.all("SELECT user_id FROM audit_logs WHERE action = 'sale.cancel'")).toEqual([{ user_id: 1 }])
    expect(shop.pushes.at(-1)).toMatchObject({
      channel: 'commerce:changed',
      payload: { saleId: id, saleCancelled: true },
    })
  })

  test.each([
    ['at this till', false, []],
    [
      'at another computer',
      true,
      ['Entregue R$ 100,00 do caixa aberto: ao cliente, ou a quem já devolveu o dinheiro.'],
    ],
  ])('whoever has its cash in the drawer is told where it was decided %s', async (_, fromElsewhere, told) => {
    const { id } = await sellTwo(shop)
    const approver = { id: null, name: 'Dona Rita' }
    await cancelSaleAuthoritatively({ saleId: id, reason: 'O cliente desistiu', approver, fromElsewhere })
    const notices = shop.pushes.filter(({ channel }) => channel === 'notification:center')
    expect(notices.map(({ payload }) => (payload as { body: string }).body.replace(/\s/g, ' '))).toEqual(told)
  })

  test.each([
    ['a short reason', '', { reason: ' abc  ' }, 'pelo menos 5 caracteres'],
    ['a megabyte of reasons', '', { reason: 'x'.repeat(1_000_000) }, 'pode ter até 1000 caracteres'],
    ['no PIN', '', { pin: ' ' }, 'Informe um PIN válido com autorização para cancelar a venda.'],
    [
      'a PIN without the right',
      '',
      { pin: julianaPin },
      'Informe um PIN válido com autorização para cancelar a venda.',
    ],
    ['a sale that is gone', '', { saleId: 99 }, 'Venda não encontrada.'],
    [
      'goods that came back already',
      `INSERT INTO product_returns (local_uuid, sync_uuid, return_number, sale_id, created_at, updated_at) VALUES ('a', 'a', 'a', 1, '', '')`,
      {},
      'Esta venda possui devolução ou troca registrada.',
    ],
    [
      'a container that came back',
      `INSERT INTO customers (id, name, created_at, updated_at) VALUES (1, 'Ana', '', '');
       INSERT INTO customer_returnables (local_uuid, sync_uuid, customer_id, sale_id, source_product_id, return_product_id, quantity_returned, created_at, updated_at) VALUES ('a', 'a', 1, 1, 1, 1, 1, '', '')`,
      {},
      'Cancele primeiro a devolução.',
    ],
    [
      'a note that may exist',
      `INSERT INTO fiscal_documents (sale_id, document_type, status, access_key, created_at, updated_at) VALUES (1, 'nfce', 'pending_confirmation', '35', '', '')`,
      {},
      'situação fiscal ainda não confirmada',
    ],
    [
      'a sale of another register',
      `INSERT OR REPLACE INTO settings (key, value) VALUES ('device_role', 'terminal');
       UPDATE sales SET origin_device_fingerprint = 'outro', origin_hardware_hash = ''`,
      {},
      'Esta venda pertence a outro caixa.',
    ],
  ])('%s stops it, and nothing changes', async (_, prepare, asked, message) => {
    const { id } = await sellTwo(shop)
    shop.db.exec(prepare)
    const before = everything()
    await expect(cancel(shop, id, asked)).rejects.toThrow(message)
    expect(everything()).toEqual(before)
  })

  test('what stands against it is told before anybody types a reason and a PIN', async () => {
    const { id } = await sellTwo(shop)
    const preview = () => shop.invoke('sales:cancel-preview', { saleId: id })
    expect(await preview()).toMatchObject({ rootSaleId: id, alreadyCancelled: false })
    shop.db.exec(`INSERT INTO product_returns (local_uuid, sync_uuid, return_number, sale_id, created_at, updated_at)
      VALUES ('a', 'a', 'a', 1, '', '')`)
    await expect(preview()).rejects.toThrow('Esta venda possui devolução ou troca registrada.')
  })

  test('one that was entered days later gives back only what it took', async () => {
    const { id, number } = await sellTwo(shop)
    shop.db.exec("UPDATE sales SET sale_origin = 'retroactive_admin'; DELETE FROM stock_adjustments")
    await cancel(shop, id)
    expect(stock()).toBe(8)
    shop.db.exec(`UPDATE sales SET status = 'completed'; INSERT INTO stock_adjustments
      (product_id, quantity, previous_stock, new_stock, reason, created_at) VALUES (1, -2, 10, 8, 'Venda retroativa ${number}', '')`)
    await cancel(shop, id)
    expect(stock()).toBe(10)
  })
})

describe('with a note', () => {
  let id: number
  beforeEach(async () => {
    shop = await openFiscalTill()
    read = reader(shop)
    id = await sellWithNote(shop)
    await shop.invoke('fiscal:issue', { saleId: id, documentType: 'nfce' })
  })
  const notes = () => read.all('SELECT status FROM fiscal_documents ORDER BY id').map(({ status }) => status)

  test('the note goes first, and the sale only with it', async () => {
    await expect(cancel(shop, id, { reason: 'desistiu' })).rejects.toThrow('pelo menos 15 caracteres')
    shop.cloud.when('/api/fiscal/cancel', { status: 500, body: { error: 'Falhou' }, once: true })
    await expect(cancel(shop, id)).rejects.toThrow(
      /^O cancelamento fiscal não foi confirmado\..*Falhou.* A venda não foi cancelada; estoque e financeiro não foram estornados\.$/,
    )
    expect([stock(), notes(), sale(id)?.status]).toEqual([98, ['authorized'], 'completed'])

    expect(await shop.invoke('sales:cancel-preview', { saleId: id })).toMatchObject({
      alreadyCancelled: false,
      fiscalDocuments: [{ model: '65', spNfce: true }],
    })
    expect(await cancel(shop, id)).toMatchObject({ fiscal: { accessKey: notesOf(shop)[0]!.accessKey } })
    expect([stock(), notes(), sale(id)?.status]).toEqual([100, ['cancelled'], 'cancelled'])
    expect(read.value('SELECT count(*) FROM fiscal_retry_queue')).toBe(0)
  })

  test('an answer that is lost is asked for again', async () => {
    shop.cloud.when('/api/fiscal/cancel', { as: 'lost', once: true })
    await expect(cancel(shop, id)).rejects.toThrow('Consulte a mesma chave antes de tentar novamente')
    expect([notesOf(shop)[0]!.status, notes()]).toEqual(['cancelled', ['authorized']])
    await cancel(shop, id)
    expect([stock(), notes()]).toEqual([100, ['cancelled']])
  })

  test('what the cloud tells besides does not reach the page', async () => {
    const body = { ok: true, status: 'cancelled', config: { cscProduction: 'SEGREDO' } }
    shop.cloud.when('/api/fiscal/cancel', { status: 200, body })
    const { fiscal } = await cancel(shop, id)
    expect(fiscal).toMatchObject({ status: 'cancelled', config: { cscProduction: '' } })
  })

  test('of two notes the second is refused: the next try goes on with it', async () => {
    const { fiscal } = shop.cloud.state.companies[0]!
    const [name, note] = [...fiscal.notes][0]!
    const lastDigit = (Number(note.accessKey.at(-1)) + 1) % 10
    const other = { ...note, accessKey: note.accessKey.slice(0, -1) + lastDigit, authorizedAt: '2026-07-30' }
    fiscal.notes.set(`${name}-2`, other)
    // The older one of the two is asked for last.
    shop.db.exec(`INSERT INTO fiscal_documents (sale_id, document_type, model, status, access_key, environment, created_at, updated_at)
      VALUES (${id}, 'nfce', '65', 'emitida', '${note.accessKey}', 'production', '', '');
      UPDATE fiscal_documents SET access_key = '${other.accessKey}' WHERE id = 1`)
    await expect(cancel(shop, id)).rejects.toThrow(/prazo \(501\)/)
    expect([stock(), notes(), sale(id)?.status]).toEqual([98, ['authorized', 'cancelled'], 'refund_pending'])
    other.authorizedAt = new Date().toISOString()
    expect(await cancel(shop, id)).toMatchObject({ fiscalDocuments: [{ documentId: 1 }] })
    expect([stock(), notes(), sale(id)?.status]).toEqual([100, ['cancelled', 'cancelled'], 'cancelled'])
  })

  test('goods that are returned while the tax office is asked do not come back twice', async () => {
    shop.cloud.when('/api/fiscal/cancel', { late: 50 })
    const attempt = expect(cancel(shop, id)).rejects.toThrow('Esta venda possui devolução ou troca registrada.')
    await vi.waitFor(() => expect(shop.cloud.calls.at(-1)!.route).toBe('/api/fiscal/cancel'))
    shop.db.exec(`INSERT INTO product_returns (local_uuid, sync_uuid, return_number, sale_id, created_at, updated_at)
      VALUES ('a', 'a', 'a', ${id}, '', '')`)
    await attempt
    expect([stock(), notes()]).toEqual([98, ['cancelled']])
  })

  test('after a change of company nothing is written', async () => {
    shop.cloud.when('/api/fiscal/cancel', { late: 50 })
    const attempt = expect(cancel(shop, id)).rejects.toThrow('A empresa foi trocada')
    await vi.waitFor(() => expect(shop.cloud.calls.at(-1)!.route).toBe('/api/fiscal/cancel'))
    const { databasePath } = state
    state.databasePath = 'outra'
    await attempt
    state.databasePath = databasePath
    expect([stock(), notes(), sale(id)?.status]).toEqual([98, ['authorized'], 'completed'])
  })
})

describe('paid by card', () => {
  let answer: object
  beforeEach(async () => {
    shop = await openTill({ login: ritaPin })
    read = reader(shop)
    const bridgePath = join(shop.desktop.root, 'bridge.exe')
    writeFileSync(bridgePath, '')
    shop.machine.answer = async ({ program, args }) => {
      if (program === bridgePath) writeFileSync(args[5]!, JSON.stringify(answer))
      return program === bridgePath ? {} : null
    }
    await shop.invoke('tef:config-save', { enabled: true, provider: 'paygo', bridgePath })
  })
  const paidByCard = (saleId: number) =>
    shop.db.exec(`INSERT INTO tef_transactions (request_uuid, payment_type, amount_cents, status, sale_id, provider_reference, created_at, updated_at)
      VALUES ('a', 'credit', 10000, 'approved', ${saleId}, 'T1', '', '')`)
  const card = () => read.value('SELECT status FROM tef_transactions')

  test('the card gets its money back first', async () => {
    const { id } = await sellTwo(shop)
    paidByCard(id)
    answer = { status: 'declined', message: 'Sem comunicação.' }
    await expect(cancel(shop, id)).rejects.toThrow(
      /^A venda não foi cancelada porque o TEF precisa ser estornado primeiro: Sem comunicação\.$/,
    )
    expect([stock(), card(), sale(id)?.status]).toEqual([8, 'approved', 'refund_pending'])
    answer = { status: 'cancelled' }
    expect(await cancel(shop, id)).toMatchObject({ tefTransactions: [{ transactionId: 1 }] })
    expect([stock(), card(), sale(id)?.status]).toEqual([10, 'cancelled', 'cancelled'])
  })

  test('a part of a sale on credit stays with the card, and is written down to be given back', async () => {
    const { id } = await sellOnCredit(shop)
    paidByCard(id)
    expect(await cancel(shop, id)).toMatchObject({ tefTransactions: [], credit: { refundAmount: 20 } })
    expect([stock(), card()]).toEqual([10, 'approved'])
  })
})
