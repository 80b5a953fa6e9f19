import { afterEach, beforeEach, expect, test } from 'vitest'
import { type Company, openCompany } from '../../../tests/company'
import { julianaPin, ritaPin } from '../../../tests/shop'

/**
 * Imported inside a function, so that openCompany decides when they load. The tests then reach
 * them through a computer's own `modules`, as the Host and the till each keep module state.
 */
const modules = async () => ({
  ...(await import('../../sale/sale-fixtures')),
  ...(await import('../../printing/receipt/synced-sale')),
  ...(await import('../../sales-history/company-copy/elsewhere')),
  ...(await import('../push/local-data')),
  ...(await import('./recovery')),
})
let company: Company<Awaited<ReturnType<typeof modules>>>
type AComputer = (typeof company.computers)[number]
beforeEach(async () => {
  company = await openCompany({ computers: 2, modules })
  company.computers[0]!.login(ritaPin)
  company.computers[1]!.login(julianaPin)
})
afterEach(() => company.close())

/**
 * Sells Café for cash at the till and gives back the name by which other computers know the sale.
 * The quantity is the amount divided by 10, so amounts have to be multiples of a price of 10: 40
 * sells four. The till needs the product from an earlier exchange and an open register.
 */
async function soldAtTill(amount: number): Promise<string> {
  const till = company.computers[1]!
  const id = till.db.prepare("SELECT id FROM products WHERE name = 'Café'").pluck().get() as number
  await till.invoke('sales:create', { items: [{ id, quantity: amount / 10 }], payments: [till.modules.cash(amount)] })
  // The newest row is the sale just made, because the call above was awaited.
  return till.db.prepare('SELECT sync_uuid FROM sales ORDER BY id DESC').pluck().get() as string
}

/** The Host's list once its copy is as new as can be. */
async function hostList(query = {}) {
  // Without forgetting first, a second look within 30 seconds would be skipped and the list would
  // show the copy as it was before.
  const host = company.computers[0]!
  host.modules.forgetHostHistory()
  await host.modules.syncHostHistory544()
  return host.invoke('sales:recent', query)
}

test('a till that is switched off does what the office asked for when it is back, once', async () => {
  // Six commands wait for a till that is off: two for the sale of 10, one for the sale of 20, a
  // close, a review and a cancellation that can't be done. They have to be carried out in the
  // order asked, and a command whose answer was lost must not be carried out twice.
  const [host, till] = company.computers as [AComputer, AComputer]
  host.modules.stockProduct({ name: 'Café' })
  for (const computer of [host, till]) await computer.exchange()
  await till.invoke('cash:open', { openingAmount: 100 })
  // Quantities 1, 2 and 4 leave the stock, seven in total, and 10 + 20 + 40 gives the 70 that the
  // Host lists below.
  const [cancelled, corrected, refused] = [await soldAtTill(10), await soldAtTill(20), await soldAtTill(40)]
  await till.exchange()
  till.stop()
  // The till sent its sales before it stopped, so the Host can list them while it is off.
  expect(await hostList()).toMatchObject({ total: 3, summary: { sold: 70 } })

  // The "remote:" prefix marks a sale of another register, and actionOf strips it again before the
  // sale is looked up.
  const act = (action: string, saleUuid: string, more = {}) =>
    host.invoke('host:sale-action', { action, saleUuid: `remote:${saleUuid}`, pin: ritaPin, ...more })
  const methodId = host.db.prepare('SELECT id FROM payment_methods WHERE code = ?').pluck().get('pix_manual') as number
  // The Host gets no result yet, only word that the till still has to confirm.
  expect(await act('cancel', cancelled, { reason: 'Cliente desistiu' })).toMatchObject({ pendingDeviceAck: true })
  await act('change_payment', corrected, { methodId })
  // Session 1 is the till's own number for its first register, so it means something only together
  // with the till's device id.
  const closing = { targetDeviceId: company.account.devices[1]!.id, cashSessionId: 1 }
  await host.invoke('host:cash-close', { ...closing, authorizationPin: ritaPin })
  // After the first two commands the drawer should hold 100 + 40 = 140: the 10 is cancelled and
  // the 20 has become PIX. Counting 139 therefore gives the difference of -1 checked below.
  await host.invoke('host:cash-review', { ...closing, correctedCashAmount: 139 })
  await act('cancel', refused, { reason: 'Cliente desistiu' })
  // By then the till has cancelled it.
  await act('change_payment', cancelled, { methodId })
  const last = async (uuid: string) => (await host.invoke('sales:detail', { saleId: `remote:${uuid}` })).last_action
  expect(await last(corrected)).toMatchObject({ type: 'sale.change_payment', status: 'pending' })

  await till.start()
  till.login(julianaPin)
  // Under another name the sale can't be found by the cancellation that waits for it, which has to
  // fail without stopping the commands around it.
  till.db.exec(`UPDATE sales SET sync_uuid = 'restored' WHERE sync_uuid = '${refused}'`)
  // It does the work, and dies before anybody hears of it.
  const [first] = company.account.commands
  // Only the answer to the first command, the cancellation, is cut off. The till has then done the
  // work while the cloud doesn't know it, and the command comes again after the restart.
  const undo = company.cloud.when(`/api/sync/commands/${first!.id}/ack`, { as: 'cut' })
  await till.exchange()
  await till.kill()
  undo()
  till.login(julianaPin)
  await till.exchange()
  await till.exchange()
  // The third row is left open on purpose: its cancellation finds no sale, and what counts for it
  // is checked through the stock and the Host's list.
  const rows = till.db.prepare('SELECT status, payment_method FROM sales ORDER BY id').all()
  expect(rows).toMatchObject([{ status: 'cancelled' }, { status: 'completed', payment_method: 'pix_manual' }, {}])
  // 94 is 100 less the 7 sold plus the 1 given back. A cancellation done twice would make it 95.
  expect(till.db.prepare("SELECT stock FROM products WHERE name = 'Café'").pluck().get()).toBe(94)
  // In the order asked: cancel, change of payment, close and review are applied. The cancellation
  // of the renamed sale and the change of payment on the cancelled one fail.
  expect(company.account.commands.map(({ status }) => status)).toEqual([
    'applied',
    'applied',
    'applied',
    'applied',
    'failed',
    'failed',
  ])
  expect(till.db.prepare('SELECT status, reviewed_by, difference FROM cash_sessions').all()).toEqual([
    { status: 'closed', reviewed_by: 'Dona Rita', difference: -1 },
  ])

  // The cancelled 10 is gone, which leaves 20 + 40 = 60. The labels are sorted so that the order
  // of the list doesn't matter here.
  const { total, summary, rows: listed } = await hostList()
  expect([total, summary.sold, listed.map(row => row.payment_label).sort()]).toEqual([
    2,
    60,
    ['Dinheiro', 'PIX manual'],
  ])
  // The Host also has to learn that the register is closed, or its sales would still count as
  // those of an open one.
  expect(await host.invoke('sales:recent', { salesScope: 'open_cash' })).toMatchObject({ total: 0 })
  // The till's reason for failing has to reach the Host, where the person who asked can read it.
  expect(await last(refused)).toMatchObject({
    status: 'failed',
    error: expect.stringContaining('não existe neste caixa'),
  })
  // The last thing asked is what shows, even though it failed and the cancellation before it
  // succeeded.
  expect(await last(cancelled)).toMatchObject({ type: 'sale.change_payment', status: 'failed' })
})

test('a till that was offline for weeks leaves no register open that it has closed', async () => {
  const [host, till] = company.computers as [AComputer, AComputer]
  host.modules.stockProduct({ name: 'Café' })
  for (const computer of [host, till]) await computer.exchange()
  // Each register opens with 100 and takes one sale of 10, hence the 110 counted at closing.
  const open = () => till.invoke('cash:open', { openingAmount: 100 })
  const close = () => till.invoke('cash:close', { closingAmount: 110, authorizationPin: ritaPin })
  await open()
  await soldAtTill(10)
  await till.exchange()
  expect(await hostList({ salesScope: 'open_cash' })).toMatchObject({ total: 1 })

  till.offline(true)
  // Each turn closes one register, opens the next and sells once. With the sale made before going
  // offline that makes 26 sales in 26 registers, of which only the last is open.
  for (let day = 0; day < 25; day++) {
    await close()
    await open()
    await soldAtTill(10)
  }
  till.offline(false)
  // As in the background: with what changed, and not with the whole shop.
  await till.modules.syncLocalData()
  // Both numbers matter: the sales have to arrive, and the closings too. Registers whose closing
  // got lost would raise the second count above 1.
  expect(await hostList()).toMatchObject({ total: 26 })
  expect(await hostList({ salesScope: 'open_cash' })).toMatchObject({ total: 1 })
  await close()
  await till.modules.syncLocalData()
  expect(await hostList({ salesScope: 'open_cash' })).toMatchObject({ total: 0 })
})

test('the Host shows and prints a sale of the till as it was made, from its copy and from the cloud', async () => {
  const [host, till] = company.computers as [AComputer, AComputer]
  host.modules.stockProduct({ name: 'Café', price: 10 })
  for (const computer of [host, till]) await computer.exchange()
  await till.invoke('cash:open', { openingAmount: 100 })
  const id = till.db.prepare("SELECT id FROM products WHERE name = 'Café'").pluck().get() as number
  const items = [{ id, quantity: 2 }]
  await till.invoke('sales:create', { items, payments: [till.modules.cash(20, 25)] })
  await till.exchange()
  const { sync_uuid: uuid, number } = till.db.prepare('SELECT * FROM sales').get() as Record<string, string>
  // Tells the same sale twice over, as the detail panel shows it and as the receipt prints it, so
  // that one expectation can hold both.
  const told = async () => {
    const { saleElsewhere, companySaleDetailReceiptSnapshot } = host.modules
    const { sale, items, payments } = await host.invoke('sales:detail', { saleId: `remote:${uuid}` })
    return {
      panel: [sale.total, sale.subtotal, sale.discount, items[0]!.unit_price, payments[0]!.amount],
      receipt: companySaleDetailReceiptSnapshot(await saleElsewhere(uuid!)),
    }
  }
  // The panel counts in reais and the receipt in cents: two at 10 make 20 and 2000. The customer
  // handed over 25, so 2500 is kept as received while the payment itself stays 2000.
  const sale = {
    panel: [20, 20, 0, 10, 20],
    receipt: {
      ...{ number, totalCents: 2000, grossCents: 2000, discountCents: 0, operatorName: 'Juliana' },
      soldAt: expect.stringMatching(/^20/),
      items: [{ name: 'Café', quantity: 2, unitPriceCents: 1000, totalCents: 2000 }],
      payments: [{ label: 'Dinheiro', amountCents: 2000, receivedCents: 2500 }],
    },
  }
  // Asked before hostList() fetches the history and again after it. The answer must not depend on
  // whether the Host has read the sale yet.
  expect(await told()).toMatchObject(sale)
  expect((await hostList()).rows).toMatchObject([{ total: 20 }])
  expect(await told()).toMatchObject(sale)
})

test('the office cancels no money that a till received for a debt: the rest would be owed no more', async () => {
  const [host, till] = company.computers as [AComputer, AComputer]
  till.login(ritaPin)
  host.modules.stockProduct({ name: 'Panela', price: 100, stock: 5 })
  for (const computer of [host, till]) await computer.exchange()
  await till.invoke('cash:open', { openingAmount: 100 })
  const id = till.db.prepare('SELECT id FROM products').pluck().get() as number
  await till.invoke('sales:create', {
    items: [{ id, quantity: 1 }],
    payments: [{ methodCode: 'credit_store', amount: 100 }],
    ...{ saveCustomer: true, customerName: 'Ana', creditTerms: { adminPin: ritaPin, installments: 1, dueDays: 30 } },
  })
  await till.invoke('credit:receive', { installmentId: 1, amount: 50, paymentMethod: 'Dinheiro', pin: ritaPin })
  await till.exchange()
  const { rows } = await hostList()
  // The list holds the credit sale of 100 and the money received for it as separate rows, so the
  // total of 50 picks out the receipt.
  const receipt = rows.find(({ total }) => total === 50)!
  const refusal = 'Desfaça o recebimento em Fiados.'
  // The reason is longer than the five characters that detailsOf asks for, so the refusal can't
  // come from there.
  const asked = { saleUuid: String(receipt.id), reason: 'Digitado errado' }
  await expect(host.invoke('host:sale-action', { action: 'cancel', ...asked })).rejects.toThrow(refusal)

  // A Host of an older version still asks the till.
  const [, { id: device }] = company.account.devices as [unknown, { id: string }]
  // Sent straight to the till's queue, past the Host's own refusal, to see that the till refuses
  // by itself. A command carries the bare name, without "remote:".
  const saleUuid = asked.saleUuid.replace('remote:', '')
  const command = company.cloud.sendCommand(company.account, device, 'sale.cancel', { ...asked, saleUuid })
  await till.exchange()
  expect(command).toMatchObject({ status: 'failed', outcome: expect.stringContaining(refusal) })
  const left =
    'SELECT SUM(amount - paid_amount) AS owed, (SELECT stock FROM products) AS stock FROM credit_installments'
  // Neither refusal may leave a trace: 100 - 50 is still owed, and of 5 pans the one sold stays
  // sold.
  expect(till.db.prepare(left).get()).toEqual({ owed: 50, stock: 4 })
})
