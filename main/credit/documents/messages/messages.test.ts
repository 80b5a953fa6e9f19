/*
 * Runs the credit messages through the shop's own calls and reads what the opened conversation
 * says. A fresh shop with open debts is set up before each test and closed afterwards, so payments
 * and templates of one test do not reach the next. The tests cover the sale, the reminder, the
 * payment, and the lists of chosen and total debts.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { ritaPin, type Shop } from '../../../../tests/shop'
import { reader } from '../../../sales-history/cancel/cancel-fixtures'
import { openDebts } from '../../customer-debt/debt-fixtures'
import { conversation } from '../paper-fixtures'

let shop: Shop
let number: unknown
beforeEach(async () => {
  shop = await openDebts()
  // Emptying the number on the debts makes the message fall back to the customer's own WhatsApp.
  shop.db.exec("UPDATE customers SET whatsapp = '(11) 98765-4321'; UPDATE credit_sales SET whatsapp = ''")
  number = reader(shop).value('SELECT number FROM sales WHERE id = 1')
})
afterEach(() => shop.close())

const text = () => conversation(shop).lines
/**
 * Stores a template under the key that the messages look up; until then the usual text is sent.
 */
const ownWords = (key: string, words: string) =>
  shop.db.prepare('INSERT INTO settings (key, value) VALUES (?, ?)').run(`whatsapp_template_${key}`, words)
/**
 * The change is spread last, so a test can replace the payment method or add an amount.
 */
const receive = (installmentId: number, change: object = {}) =>
  shop.invoke('credit:receive', { installmentId, pin: ritaPin, paymentMethod: 'Pix', ...change })

test('a sale on credit is told with its goods, how it was paid and what is still to come', async () => {
  // With 15 paid of 40, the first installment has 25 left, and with the second 40 the balance must
  // be 65. The quantity 1.5 checks the three decimals.
  shop.db.exec(
    'UPDATE credit_installments SET paid_amount = 15 WHERE id = 1; UPDATE sale_items SET quantity = 1.5 WHERE sale_id = 1',
  )
  await shop.invoke('credit:whatsapp-sale', { saleId: 1 })
  expect(conversation(shop).phone).toBe('5511987654321')
  expect(text()).toEqual([
    '🧾 *COMPROVANTE DE VENDA — Mercearia da Rita*',
    '',
    `🛍️ *Venda:* #${number}`,
    '📅 *Data:* 31/07/2026, 09:00',
    '👤 *Cliente:* Ana',
    '',
    '*Itens:*',
    '• 1,500 UN × Fogão — R$ 100,00',
    '',
    '*Pagamento:*',
    '• Fiado / crediário: R$ 80,00',
    '• Dinheiro: R$ 20,00',
    '• Juros combinados: 0% ao mês / por parcela',
    '• Total da compra: R$ 80,00',
    '• Total do crediário: *R$ 80,00*',
    '',
    '*Parcelas:*',
    '• 1/2 — R$ 40,00 — 30/08/2026 — EM ABERTO (falta R$ 25,00)',
    '• 2/2 — R$ 40,00 — 29/09/2026 — EM ABERTO',
    '',
    '*Saldo em aberto:* R$ 65,00',
    '',
    'Obrigado pela preferência! 🙏',
  ])
})

// The shop's day is 31/07/2026: an installment due that same day is not late yet, one due the day
// before is.
test.each([
  ['2026-07-31', 'vence em *31/07/2026*.'],
  ['2026-07-30', 'venceu em *30/07/2026*.'],
])('the reminder of an installment of %s says that it %s', async (day, said) => {
  shop.db.exec(`UPDATE credit_installments SET due_date = '${day}' WHERE id = 2`)
  await shop.invoke('credit:whatsapp', { installmentId: 2 })
  expect(text()).toContain(`A parcela *2/2* da venda *#${number}* ${said}`)
  // No value exists for nada, so the placeholder must vanish from the text.
  ownWords('credit_reminder', '{cliente}: {valor_parcela} {situacao_vencimento} em {vencimento}{nada}')
  await shop.invoke('credit:whatsapp', { installmentId: 2 })
  // The expected words lose their asterisks and full stop, since this template has none.
  expect(text()).toEqual([`Ana: R$ 40,00 ${said.replace(/[*.]/g, '')}`])
})

test('a part is thanked for with what is left and when; the last payment settles, in the shop’s own words too', async () => {
  shop.db.exec("UPDATE credit_installments SET due_date = '2026-09-10' WHERE id = 2")
  // Paying 15 of 40 carries the other 25 to the second installment, which grows from 40 to 65.
  const { paymentId } = await receive(1, { amount: 15, firstDueDate: '2026-09-10' })
  await shop.invoke('credit:whatsapp-payment', { paymentId })
  expect(text()).toEqual(
    expect.arrayContaining([
      '✅ *PAGAMENTO RECEBIDO — Mercearia da Rita*',
      '↪️ *Pagamento parcial:* faltavam R$ 40,00 nesta parcela antes do recebimento.',
      '🔁 *Saldo reparcelado:* R$ 25,00 em 1 parcela(s).',
      '*Saldo após este pagamento:* R$ 65,00',
      '• 2/2 — R$ 65,00 — vence 10/09/2026',
    ]),
  )
  ownWords('credit_paid', '*Pagamento recebido*\n{parcelas}\n{saldo}')
  // With no amount given, the 65 left is paid in full, so the title written in the template must
  // change too.
  const last = await receive(2)
  await shop.invoke('credit:whatsapp-payment', { paymentId: last.paymentId })
  expect(text()).toEqual(['*COMPROVANTE DE QUITAÇÃO*', '✅ Crediário quitado neste pagamento.', '*QUITADO* ✅'])
})

test('chosen debts are sent as they are now, and nothing opens when none is left', async () => {
  await receive(1)
  // Installment 1 is already paid, 2 is named twice and -4 fits nothing. What counts is 40 from
  // the first sale and the two installments of debt 2, together 120.
  const chosen = { customerId: 1, installmentIds: [1, 2, 2, -4], creditSaleIds: [2] }
  const { hint } = await shop.invoke('credit:whatsapp-selected', chosen)
  // The currency format puts a no-break space after R$, which is swapped for a plain one to
  // compare.
  expect(hint.replaceAll('\u00a0', ' ')).toBe('3 parcela(s), total de R$ 120,00, preparadas no WhatsApp.')
  expect(text()).toContain(`• Fiado • venda ${number} • parcela 2/2 • 29/09/2026 • *R$ 40,00*`)
  await shop.invoke('credit:whatsapp-customer-statement', { customerId: 1 })
  // The full statement adds the 25 of the old notebook to the 120, which makes 145.
  expect(text()).toEqual(
    expect.arrayContaining([
      '• Outras contas: *R$ 25,00*',
      '• *Total em aberto: R$ 145,00*',
      '• Caderno antigo • 30/08/2026 • R$ 25,00',
    ]),
  )
  // Counted before the failing calls, to prove at the end that none of them opened a chat.
  const opened = shop.desktop.opened.length
  const send = (change: object) => shop.invoke('credit:whatsapp-selected', { ...chosen, ...change })
  await expect(send({ installmentIds: [1], creditSaleIds: [] })).rejects.toThrow('já foram pagos')
  await expect(send({ installmentIds: [], creditSaleIds: [] })).rejects.toThrow('Selecione ao menos um fiado')
  // This number has no area code, so the call must fail although the chosen debts are valid.
  shop.db.exec("UPDATE customers SET whatsapp = '98765-4321'")
  await expect(send({})).rejects.toThrow('Informe um WhatsApp válido com DDD.')
  expect(shop.desktop.opened).toHaveLength(opened)
})
