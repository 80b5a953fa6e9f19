/*
 * Drives store credit through the shop's channels, from taking money to printing, saving and
 * messaging, and checks the words that reach the paper. A fresh shop is opened before each test,
 * and papersOf takes the place of its PDF drawing to collect the text of the pages. Dialogs are
 * answered from shop.desktop.answers, so an answer has to be pushed before the call that asks.
 * Results are also read back from the database, to tell what was booked from what was merely
 * shown.
 */
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { ritaPin, type Shop } from '../../../tests/shop'
import { setSetting } from '../../frame/settings'
import { reader } from '../../sales-history/cancel/cancel-fixtures'
import { openDebts } from '../customer-debt/debt-fixtures'
import { conversation, papersOf } from './paper-fixtures'

let shop: Shop
let papers: string[]
beforeEach(async () => {
  shop = await openDebts()
  // The markup in the name shows whether it is escaped: papersOf strips tags, so a raw <b> would
  // vanish from the text, while an escaped one stays readable.
  shop.db.exec(
    "UPDATE customers SET name = 'Ana <b>', whatsapp = '11987654321'; DELETE FROM accounts WHERE due_date = ''",
  )
  // The same day as firstDueDate in receive, so that what is left of installment 1 falls due
  // together with installment 2.
  shop.db.exec("UPDATE credit_installments SET due_date = '2026-09-10' WHERE id = 2")
  papers = papersOf(shop)
})
afterEach(() => shop.close())

/**
 * These are positions of the buttons in chooseCreditPrintCopies, not numbers of copies: 0 stands
 * for one copy and 1 for two.
 */
const oneCopy = 0
const twoCopies = 1
/**
 * Without an amount the whole installment is paid, which is 40 here; tests pass only what differs.
 */
const receive = (change: object = {}) =>
  shop.invoke('credit:receive', {
    installmentId: 1,
    pin: ritaPin,
    paymentMethod: 'Dinheiro',
    firstDueDate: '2026-09-10',
    ...change,
  })

test('the printer is off: the payment stands, that is told, and the same receipt comes out later', async () => {
  const { paper } = shop.desktop
  setSetting('printer_width', 'a4')
  paper.printers = [{ name: 'POS-80', displayName: '', description: '', status: 0, isDefault: true }]
  paper.refusal = 'A impressora está desligada.'
  shop.desktop.answers.push(oneCopy)
  const { paymentId, receiptNumber, printError } = await receive({ amount: 15, printReceipt: true })
  expect(printError).toMatch(/^A impressora está desligada\./)
  // Read from the database, since a refused print must not undo the money that was booked before
  // it.
  expect(reader(shop).value('SELECT amount FROM credit_payments')).toBe(15)

  paper.refusal = null
  shop.desktop.answers.push(twoCopies)
  expect(await shop.invoke('credit:print-receipt', { paymentId })).toMatchObject({ ok: true, copies: 2 })
  // The dialog answers with a path that has no extension, and the file is expected under the same
  // path with .pdf added.
  const [saved, file] = [join(shop.desktop.root, 'recibo'), join(shop.desktop.root, 'recibo.pdf')]
  shop.desktop.answers.push(saved)
  expect(await shop.invoke('credit:payment-pdf', { paymentId })).toMatchObject({ ok: true, filePath: file })
  expect(papers.at(-1)).toContain(`Recibo ${receiptNumber} 31/07/2026`)
  expect(papers.at(-1)).toContain('VALOR ENTREGUE R$ 15,00')
  // Two installments of 40 make 80, and 15 of that was paid, which leaves 65.
  expect(papers.at(-1)).toContain('SALDO APÓS ESTE PAGAMENTO R$ 65,00')
  expect(papers.at(-1)).toContain('NOVAS PARCELAS DO SALDO 2ª • 10/09/2026 Saldo R$ 25,00 + juros R$ 0,00')
  // All that is to be paid then, and not the rest alone.
  expect(papers.at(-1)).toContain('juros R$ 0,00 + parcela R$ 40,00 R$ 65,00')
  await shop.invoke('credit:whatsapp-payment', { paymentId })
  // The number is stored without a country code; the conversation opens with 55 in front.
  expect(conversation(shop)).toMatchObject({ phone: '5511987654321' })
  expect(conversation(shop).lines).toContain(`🧾 *Recibo:* ${receiptNumber}`)
})

test('many receipts ask once how many copies, after all the money is booked', async () => {
  const booked: unknown[] = []
  const ask = shop.desktop.ask.bind(shop.desktop)
  // Notes how many payments exist at the moment of each question. A single entry of 3 therefore
  // proves two things: there was one question, and all three payments were booked before it.
  shop.desktop.ask = async options => {
    booked.push(reader(shop).value('SELECT COUNT(*) FROM credit_payments'))
    return ask(options)
  }
  shop.desktop.answers.push(oneCopy)
  await shop.invoke('credit:bulk-receive', { installmentIds: [1, 2, 3], pin: ritaPin, printReceipt: true })
  expect(booked).toEqual([3])
  // One answer was queued, yet three receipts come out, so the first answer served for all of
  // them.
  expect(papers).toHaveLength(3)
})

test('a receipt tells what was left then and what is left now', async () => {
  const { paymentId } = await receive()
  // Pays the other 40 of the debt. The first receipt must still say 40 for its own moment, with
  // the present balance on a line of its own.
  await receive({ installmentId: 2 })
  await shop.invoke('credit:payment-pdf', { paymentId, askPath: false })
  expect(papers[0]).toContain('RECIBO DE PAGAMENTO DO FIADO Mercearia da Rita Recibo')
  expect(papers[0]).toContain('SALDO APÓS ESTE PAGAMENTO R$ 40,00 Saldo atual após pagamentos posteriores QUITADO')
})

test('money that was taken back has no receipt any more', async () => {
  const { paymentId } = await receive()
  const wrong = { creditSaleId: 1, installmentId: 1, status: 'open', reason: 'Dívida errada', pin: ritaPin } as const
  // Opening the paid installment again takes the payment back; its row can still be asked for by
  // id, but it no longer counts as received.
  await shop.invoke('credit:set-status', { ...wrong, requestId: 'estorno-00001' } as never)
  for (const channel of ['credit:print-receipt', 'credit:payment-pdf', 'credit:whatsapp-payment'] as const)
    await expect(shop.invoke(channel, { paymentId })).rejects.toThrow('Este recebimento foi estornado')
  // No dialog either: the refusal has to come before anybody is asked for copies or a file name.
  expect([papers, shop.desktop.dialogs]).toEqual([[], []])
})

test('the whole debt has one receipt, whichever of its payments is asked for', async () => {
  shop.desktop.answers.push(oneCopy)
  const paid = await shop.invoke('credit:customer-receive', {
    customerId: 1,
    amount: 50,
    pin: ritaPin,
    paymentMethod: 'Pix',
    printReceipt: true,
  })
  expect(paid.printError).toBe('')
  // Asks for the last payment of the group on purpose, since the paper must not depend on which id
  // is given.
  await shop.invoke('credit:payment-pdf', { paymentId: paid.paymentIds.at(-1)!, askPath: false })
  expect(papers[1]).toBe(papers[0])
  expect(papers[0]).toContain(`COMPROVANTE DE RECEBIMENTO Mercearia da Rita Recibo ${paid.receiptNumber}`)
  // The customer owed 80 on plain credit, 80 on a booklet and 25 besides, 185 in all; less 50 that
  // leaves 135.
  expect(papers[0]).toContain('Saldo total do cliente após este pagamento R$ 135,00')
})

test('the statement holds all that was bought on credit and sums up what is owed', async () => {
  await receive()
  // Now before the shop's today, 31/07/2026. The stored status has to be refreshed for the
  // statement to say VENCIDA, and the second installment moves ahead of the first because lines
  // are sorted by due date.
  shop.db.exec("UPDATE credit_installments SET due_date = '2026-07-01' WHERE id = 2")
  await shop.invoke('credit:pdf-statement', { customerId: 1 })
  expect(papers[0]).toContain(
    'Fiado / convênio R$ 40,00 Carnê parcelado R$ 80,00 Outras contas R$ 25,00 DÍVIDA TOTAL R$ 145,00',
  )
  expect(papers[0]).toMatch(
    /FIADO • 2ª • 01\/07\/2026 Venda \S+ • VENCIDA R\$ 40,00 FIADO • 1ª • 30\/08\/2026 Venda \S+ • PAGA R\$ 0,00/,
  )
  expect(papers[0]).toContain('Caderno antigo Vence em 30/08/2026 R$ 25,00')
  expect(papers[0]).toContain('Ana &lt;b&gt;')
  await expect(shop.invoke('credit:print-statement', { customerId: 9 })).rejects.toThrow('Cliente não encontrado.')
})

test('who printed an agreement is written down, but for a changed mind and a printer that refused', async () => {
  const print = (reprint = false) => shop.invoke('credit:print-agreement', { creditSaleId: 1, reprint })
  // Gives the reprint flag of each logged printing, so an empty list means that nothing was
  // written down.
  const printed = () =>
    reader(shop)
      .all("SELECT details FROM audit_logs WHERE action = 'credit.agreement_printed'")
      .map(({ details }) => JSON.parse(String(details)).reprint)
  // No answer was queued, so the question for copies ends as cancelled and must leave no trace in
  // the log.
  expect(await print()).toEqual({ ok: false, cancelled: true })
  expect(printed()).toEqual([])
  shop.desktop.answers.push(twoCopies)
  expect(await print(true)).toMatchObject({ ok: true, documentType: 'credit_agreement' })
  expect(printed()).toEqual([true])
  expect(papers[0]).toMatch(/^TERMO DE VENDA FIADA SEGUNDA VIA Mercearia da Rita Venda \S+ • 31\/07\/2026/)
  expect(papers[0]).toContain('2 UN × Fogão R$ 50,00 por unidade R$ 100,00')
  expect(papers[0]).toContain('TOTAL A PAGAR R$ 80,00 Parcela 1/2 Vencimento 30/08/2026 R$ 40,00')

  // The sale now belongs to another till and this one is a terminal, which makes it refuse the
  // agreement.
  shop.db.exec("UPDATE sales SET cash_session_id = NULL, origin_device_id = 'caixa-2'")
  shop.db.exec(
    "INSERT OR REPLACE INTO settings (key, value) VALUES ('device_role', 'terminal'), ('cloud_device_id', 'caixa-1')",
  )
  await expect(print()).rejects.toThrow('para imprimir o termo do fiado.')
})
