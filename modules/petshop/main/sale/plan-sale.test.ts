/*
 * Runs whole sales through the shop's channels and then reads the tables, to show that discount,
 * credits, links, appointments and owed invoices stay in step. Each test starts with a fresh till
 * and the same tutor, pets and products. The cases cover paying and cancelling, refusals, the last
 * day of a plan, sales agreed earlier, edits, surcharge, returns and the pending invoice.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { SaleAgreement } from '../../../../common/selling/agreement'
import type { SaleResult } from '../../../../common/selling/sale'
import { petAppointments } from '../../../../main/database/schema/pet-services'
import { insertRow } from '../../../../main/database/write-row'
import { now } from '../../../../main/frame/clock'
import { latestFiscalDocument } from '../../../../main/printing/queue/receipt'
import { receiptHtml } from '../../../../main/printing/receipt/receipt'
import { knownCustomer } from '../../../../main/returns/money/money-fixtures'
import { cash, openTill } from '../../../../main/sale/sale-fixtures'
import { cancel, reader } from '../../../../main/sales-history/cancel/cancel-fixtures'
import { ritaPin, type Shop } from '../../../../tests/shop'
import { pet, petShop, planOf } from './pet-shop-fixtures'

let shop: Shop
let home: ReturnType<typeof petShop>

beforeEach(async () => {
  shop = await openTill()
  home = petShop(shop)
})
// The clock is set back first, since a test may have moved it and the next one must not inherit
// that.
afterEach(() => {
  vi.useRealTimers()
  return shop.close()
})

/**
 * Starts as in service, one of the states that a sale turns into completed.
 */
const booked = () =>
  insertRow(shop.db, petAppointments, {
    ...{ appointment_number: 'PET-1', customer_id: home.ana, pet_id: home.rex, status: 'in_service' },
    ...{ starts_at: '2026-07-31T09:00', sync_uuid: 'a1', created_at: now(), updated_at: now() },
  })

test('a plan pays a bath; once the sale is cancelled its credits are there again, once', async () => {
  const { ana, rex, bath, food, sell, used } = home
  // Two credits per bath, and the name in capitals: it has to match the catalog's “Banho” all the
  // same.
  const plan = planOf(ana, { services_snapshot_json: '[{"name":"BANHO","credits":2}]' })
  const appointmentId = booked()
  // Pet and credits are given as text on purpose, as a page may send them; the link below must
  // hold numbers.
  const chosen = { petId: String(rex), planContractId: plan, creditsUsed: '2', appointmentId }
  const sale = await sell([{ id: bath, ...chosen }, { id: food }], 80)
  expect(sale).toMatchObject({ total: 100, discount: 80, petshopFiscal: { created: true, amount: 80 } })
  // Counter and ledger must both say 2, here and after every later step.
  expect(used(plan)).toEqual([2, 2])
  const { one, all } = reader(shop)
  const appointment = () => one('SELECT status, sale_id FROM petshop_appointments')
  expect(appointment()).toEqual({ status: 'completed', sale_id: sale.id })
  expect(all('SELECT pet_id, credits_used, plan_discount FROM petshop_sale_item_links')).toEqual([
    { pet_id: rex, credits_used: 2, plan_discount: 80 },
  ])
  // The bath itself brought nothing today; the food its whole price.
  expect(all('SELECT gross_profit FROM sale_items')).toEqual([{ gross_profit: -20 }, { gross_profit: 40 }])

  const paper = receiptHtml(sale.id, latestFiscalDocument(sale.id))
  expect(paper).toContain('Pet: Rex • Tutor: Ana • 2 crédito(s)')
  expect(paper).not.toMatch(/fila|NFS-e/)

  // A cancellation refused for its PIN must leave the credits taken.
  await expect(cancel(shop, sale.id, { pin: '0000' })).rejects.toThrow()
  expect(used(plan)).toEqual([2, 2])
  await cancel(shop, sale.id)
  // Whether the second attempt is refused does not matter here, so its error is swallowed. What
  // counts is that the ledger below holds a single return: 10 - 2 = 8, then 8 + 2 = 10.
  await cancel(shop, sale.id).catch(() => {})
  expect(used(plan)).toEqual([0, 0])
  // The bath was done, so the appointment stays completed; without a sale it can be charged again.
  expect(appointment()).toEqual({ status: 'completed', sale_id: null })
  expect(all('SELECT credits, balance_after FROM petshop_credit_ledger')).toEqual([
    { credits: -2, balance_after: 8 },
    { credits: 2, balance_after: 10 },
  ])
  const owed = all(
    "SELECT status FROM petshop_fiscal_pending UNION ALL SELECT status FROM fiscal_documents WHERE document_type = 'nfse'",
  )
  expect(owed).toEqual([{ status: 'cancelled' }, { status: 'cancelled' }])
})

test('a plan pays for nobody and nothing else, and never more than it has', async () => {
  const { ana, rex, luna, bath, payload } = home
  const rui = knownCustomer('Rui')
  const bidu = pet(rui, 'Bidu')
  const small = planOf(ana, { credits_total: 2.5 })
  const ofRex = planOf(ana, { pet_ids_json: `[${rex}]` })
  const over = planOf(ana, { expires_on: '2026-07-30' })
  const grooming = planOf(ana, { services_snapshot_json: '["Tosa"]' })
  const on = (planContractId: number, petId = rex, creditsUsed: number | string = 1) => ({
    id: bath,
    petId,
    planContractId,
    creditsUsed,
  })
  // Each row changes one thing about a sale. Two baths at 2 credits each fit the balance of 2.5
  // alone but not together. “-1” counts as no credits, hence the request to choose them. 79.97 is
  // 3 cents short of 80, just past the tolerance of 2. The last row claims a discount without any
  // pet context, so the right figure is zero.
  const cases = [
    [payload([on(small)], 80, { customerId: rui }), 'O plano escolhido pertence a outro tutor.'],
    [payload([on(small)], 80, { customerId: null }), 'O plano escolhido pertence a outro tutor.'],
    [payload([on(small, bidu)], 80), 'O pet Bidu não pertence ao tutor selecionado.'],
    [payload([on(ofRex, luna)], 80), 'Este plano não libera créditos para o pet escolhido.'],
    [payload([on(over)], 80), 'O plano escolhido está inativo ou vencido.'],
    [payload([on(grooming)], 80), 'O serviço “Banho” não está incluído no plano Banho mensal.'],
    [payload([on(small, rex, 2), on(small, luna, 2)], 160), 'O plano Banho mensal possui somente 2,5 crédito(s).'],
    [payload([on(small, rex, '-1')], 80), 'Selecione o plano e os créditos usados em “Banho”.'],
    [payload([on(small, rex, '1e9')], 80), 'O plano Banho mensal possui somente 2,5 crédito(s).'],
    [payload([on(small)], 79.97), 'o abatimento correto é R$\u00a080,00.'],
    [payload([{ id: bath }], 0), 'Vincule o serviço “Banho” ao pet correto antes de finalizar.'],
    [payload([{ id: bath, petId: rex }], 80, { petshopContext: null }), 'o abatimento correto é R$\u00a00,00.'],
  ] as const
  for (const [sale, refusal] of cases) await expect(shop.invoke('sales:create', sale), refusal).rejects.toThrow(refusal)
  // The refusals must leave no trace, neither a sale nor a credit movement.
  expect(reader(shop).value('SELECT COUNT(*) FROM sales')).toBe(0)
  expect(reader(shop).value('SELECT COUNT(*) FROM petshop_credit_ledger')).toBe(0)
})

test('on the evening of its last day a plan still pays', async () => {
  const plan = planOf(home.ana, { expires_on: '2026-07-31' })
  // In UTC it is already 1 August, but by the shop's clock still 31 July. Comparing with the UTC
  // date would refuse the plan.
  vi.setSystemTime('2026-08-01T01:00:00.000Z')
  const { plans } = await shop.invoke('petshop:pos:context', { customerId: home.ana })
  expect(plans).toMatchObject([{ id: plan, available_credits: 10, plan_name: 'Banho mensal', pet_ids: [] }])
  await home.sell([{ id: home.bath, petId: home.rex, planContractId: plan, creditsUsed: 1 }], 80)
  expect(home.used(plan)).toEqual([1, 1])
})

test('a sale that was agreed takes its credits, though another tab took the last one and the record changed', async () => {
  const { ana, rex, bath, food, payload, sell, used } = home
  const plan = planOf(ana, { credits_total: 1 })
  const onPlan = { id: bath, petId: rex, planContractId: plan, creditsUsed: 1 }
  const paid = { payments: [{ methodCode: 'pix_manual', amount: 100, externalPaymentId: 'e2e' }], requestId: 'r1' }
  const sale = payload([onPlan, { id: food }], 80, paid)
  const { seal } = (await shop.invoke('sales:agree', sale)) as SaleAgreement
  // Agreeing takes nothing yet: the counter is 0 and the ledger has no rows, hence null.
  expect(used(plan)).toEqual([0, null])

  // Another sale uses up the plan's only credit between agreement and payment.
  await sell([onPlan], 80)
  // The pet is switched off but its row remains, so the link can still point to it.
  shop.db.prepare('UPDATE customer_pets SET active = 0 WHERE id = ?').run(rex)
  // The context is emptied to show that the choices come from the agreement and not from what is
  // sent later.
  const later = { ...sale, petshopContext: null, agreement: seal }
  const stored = (await shop.invoke('sales:create', later)) as SaleResult
  expect(stored).toMatchObject({ total: 100, discount: 80 })
  // Two credits taken from a contract of one: an agreed sale may go beyond the balance.
  expect(used(plan)).toEqual([2, 2])
  const link = reader(shop).one(`SELECT pet_id, credits_used FROM petshop_sale_item_links WHERE sale_id = ${stored.id}`)
  expect(link).toEqual({ pet_id: rex, credits_used: 1 })
  await cancel(shop, stored.id)
  // Cancelling gives back this sale's credit alone; the one from the other sale stays taken.
  expect(used(plan)).toEqual([1, 1])
})

test('with pets, a sale keeps its goods; its payment may be corrected', async () => {
  const { ana, rex, bath, food, sell, used } = home
  const plan = planOf(ana)
  const sale = await sell([{ id: bath, petId: rex, planContractId: plan, creditsUsed: 1 }, { id: food }], 80)
  const refusal = 'Esta venda tem atendimento Pet.'
  expect((await shop.invoke('sales:detail', { saleId: sale.id })).editObstacle).toContain(refusal)
  const why = { saleId: sale.id, pin: ritaPin, reason: 'Engano' }
  const items = [{ productId: food, quantity: 2 }]
  // Changing the goods is refused with the same words that the sale's detail gives as the
  // obstacle.
  await expect(shop.invoke('sales:update-items', { ...why, items })).rejects.toThrow(refusal)
  const methodId = reader(shop).value("SELECT id FROM payment_methods WHERE code = 'pix_manual'") as number
  await shop.invoke('sales:change-payment-method', { ...why, methodId })
  // A new payment method moves no credits.
  expect(used(plan)).toEqual([1, 1])
})

test('a plan also pays the surcharge on its bath', async () => {
  const { ana, rex, bath, food, payload } = home
  const onPlan = { id: bath, petId: rex, planContractId: planOf(ana), creditsUsed: 1 }
  const surcharge = { surchargeMode: 'percent' as const, surchargeValue: 10, payments: [cash(110)] }
  // The surcharge is 10% of 180, so 18, of which 8 falls on the bath. The plan pays 80 + 8 = 88,
  // which leaves 198 - 88 = 110.
  const sale = await shop.invoke('sales:create', payload([onPlan, { id: food }], 88, surcharge))
  expect(sale).toMatchObject({ surcharge_amount: 18, discount: 88, total: 110 })
})

test('what a plan paid lessens its own line alone: the food comes back for its whole price', async () => {
  const { ana, rex, bath, food, sell } = home
  const plan = planOf(ana)
  const sale = await sell([{ id: bath, petId: rex, planContractId: plan, creditsUsed: 1 }, { id: food }], 80)
  shop.login(ritaPin)
  const { items } = await shop.invoke('returns:sale-detail', { saleId: sale.id })
  // In cents: the bath is worth 0 after its plan discount, the food its full 10,000. Spread over
  // both lines by price, the 80 would have taken about 44.44 off the food.
  expect(items.map(({ lineCents }) => lineCents)).toEqual([0, 10_000])
  // Profit follows the same split: 0 - 20 = -20 for the bath, 100 - 60 = 40 for the food.
  for (const [productId, figures] of [
    [bath, { total_value: 0, discount_value: 80, profit_value: -20 }],
    [food, { total_value: 100, discount_value: 0, profit_value: 40 }],
  ] as const)
    expect((await shop.invoke('products:transactions', { productId })).rows).toMatchObject([figures])
})

test('an invoice that is owed is counted, tried and never issued', async () => {
  // No plan is involved, so the whole 80 is owed an invoice.
  const sale = await home.sell([{ id: home.bath, petId: home.rex }])
  shop.login(ritaPin)
  const list = () =>
    shop.invoke('petshop:fiscal-pending:list', { from: '2026-07-31', to: '2026-07-31', customerId: home.ana })
  const [owed] = (await list()).rows
  expect(owed).toMatchObject({ sale_number: sale.number, customer_name: 'Ana', amount: 80, attempts: 0 })
  // A retry only raises the count; the status still says that the integration is pending.
  const tried = await shop.invoke('petshop:fiscal-pending:retry', { id: owed!.id })
  expect(tried).toMatchObject({
    attempts: 1,
    status: 'pending_integration',
    message: expect.stringContaining('continua'),
  })
  await cancel(shop, sale.id)
  const settled = await shop.invoke('petshop:fiscal-pending:retry', { id: owed!.id })
  // Once the sale is cancelled a retry no longer counts: attempts stay at 1, and no message comes
  // back.
  expect(settled).toMatchObject({ attempts: 1, status: 'cancelled' })
  expect(settled.message).toBeUndefined()
})
