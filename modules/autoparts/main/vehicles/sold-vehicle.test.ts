/*
 * Follows a vehicle from the till or a quote, through the sale and quote channels, into its stored
 * context and onto the papers. The first test sells directly and compares the wording of each
 * paper; the second charges quotes and checks which vehicle wins. Both go through the shop's
 * channels, so normalizing, storing and reading back are covered together.
 */
import { expect, test } from 'vitest'
import type { SaleResult } from '../../../../common/selling/sale'
import { state } from '../../../../main/frame/state'
import { saleReceiptPdfHtml } from '../../../../main/printing/receipt/pdf'
import { receiptHtml } from '../../../../main/printing/receipt/receipt'
import { saleParts } from '../../../../main/sale/parts'
import { cash, openTill, stockProduct } from '../../../../main/sale/sale-fixtures'
import { ritaPin } from '../../../../tests/shop'

/**
 * The plate is in small letters and the notes hold markup on purpose: storing must raise the one,
 * printing must escape the other. No year is given, only year_start, which then serves as the year
 * of the sale.
 */
const uno = {
  id: 7,
  make: 'Fiat',
  model: 'Uno',
  year_start: 2012,
  plate: 'abc1d23',
  mileage: 45000,
  notes: '<b>lado</b>',
}

test('a sale names its vehicle on the receipt, on the sheet for the books and on its fiscal note', async () => {
  const shop = await openTill()
  const sell = async (vehicleContext?: object) => {
    const items = [{ productId: stockProduct({}), quantity: 1 }]
    const { id } = (await shop.invoke('sales:create', {
      items,
      payments: [cash(10)],
      vehicleContext,
    } as never)) as SaleResult
    return id
  }
  const id = await sell(uno)
  expect(await shop.invoke('autoparts:sale-context:get', { saleId: id })).toMatchObject({
    ...{ vehicle_id: 7, plate: 'ABC1D23', year: 2012, description: 'Fiat • Uno • 2012', label: 'Fiat • Uno • 2012' },
  })
  const receipt = receiptHtml(id, null)
  expect(receipt).toContain('CARRO • Fiat • Uno • 2012 • PLACA ABC1D23 • 45.000 KM')
  expect(receipt).toContain('&lt;b&gt;lado&lt;/b&gt;')
  expect(saleReceiptPdfHtml(id)).toContain('Placa ABC1D23 • 45.000 km')
  // Asks all sale parts, not just this one, so the expectation also proves that no other part adds
  // a text for this sale.
  const notes = saleParts.map(part => part.fiscalText?.(id)).filter(Boolean)
  expect(notes).toEqual(['Aplicação da venda: Fiat • Uno • 2012 • placa ABC1D23 • 45000 km'])

  // A blank make with no model, plate or chassis is no vehicle, and notes alone do not make it
  // one: nothing is stored, and the receipt leaves the section out.
  const other = await sell({ make: ' ', notes: 'sem carro' })
  expect(await shop.invoke('autoparts:sale-context:get', { saleId: other })).toBeNull()
  expect(receiptHtml(other, null)).not.toContain('VEÍCULO')
})

test("a quote's truck comes along into the sale, and the till may say more of it", async () => {
  const shop = await openTill({ login: ritaPin })
  const product = stockProduct({})
  const truck = { vehicleType: 'truck', make: 'Volvo', model: 'FH', plate: 'XYZ9876' }
  const quoteOf = async () => {
    const items = [{ productId: product, description: 'Produto', quantity: 1, unitPrice: 10 }]
    const saved = await shop.invoke('quotes:save', { customerName: 'Ana', items, vehicleContext: truck } as never)
    return saved as unknown as { id: number; vehicle_context: object }
  }
  // The truck is sent as vehicleType and comes back as vehicle_type, the name of its column.
  const quote = await quoteOf()
  expect(quote.vehicle_context).toMatchObject({ vehicle_type: 'truck', plate: 'XYZ9876' })
  const charge = async (quoteId: number, vehicleContext?: object) => {
    const items = [{ productId: product, quantity: 1 }]
    const { id } = (await shop.invoke('sales:create', {
      quoteId,
      items,
      payments: [cash(10)],
      vehicleContext,
    } as never)) as SaleResult
    return shop.invoke('autoparts:sale-context:get', { saleId: id })
  }
  expect(await charge(quote.id)).toMatchObject({
    vehicle_type: 'truck',
    plate: 'XYZ9876',
    label: 'Volvo • FH • todos os anos',
  })
  // Here the quote's truck is stored first and the till's car then overwrites it, as both go to
  // the same row of the sale.
  expect(await charge((await quoteOf()).id, uno)).toMatchObject({ plate: 'ABC1D23' })
  expect(saleParts.map(part => part.quote?.section?.(quote.id)).join('')).toContain('CAMINHÃO')

  // Null takes the vehicle away, while leaving the field out would keep it. Three quotes were
  // saved with a truck and this one loses its own, so two rows are left.
  await shop.invoke('quotes:save', { ...(await quoteOf()), vehicleContext: null } as never)
  const left = state.db.prepare('SELECT count(*) FROM autoparts_quote_context').pluck().get()
  expect(left).toBe(2)
})
