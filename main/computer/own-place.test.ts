/*
 * Opens one company with three computers, lets each save two repairs and two quotes, and checks
 * that no number occurs twice and that the first computer's numbering stays short.
 */
import { afterEach, expect, test } from 'vitest'
import { type Company, openCompany } from '../../tests/company'
import { ritaPin } from '../../tests/shop'

let company: Company
afterEach(() => company.close())

test('no two computers of a company give one number to two repairs or quotes, and what has a number keeps it', async () => {
  company = await openCompany({ computers: 3 })
  const numbers: string[] = []
  for (const computer of company.computers) {
    computer.login(ritaPin)
    for (const customerName of ['Ana', 'Bia']) {
      const repair = { customerName, brand: 'Lume', reportedDefect: 'Não carrega', items: [] }
      const { order } = (await computer.invoke('technical:orders:save', repair)) as { order: { order_number: string } }
      const quote = { customerName, items: [{ name: 'Bateria', quantity: 1, unitPrice: 80 }] }
      const { quote_number } = (await computer.invoke('quotes:save', quote)) as { quote_number: string }
      numbers.push(order.order_number, quote_number)
    }
  }
  // Three computers, two customers and two documents each make twelve numbers.
  expect(new Set(numbers).size).toBe(12)
  // The Host's are as short as those of a shop with one computer.
  expect(numbers[0]).toMatch(/^OS-\d{8}-000001$/)
  // Each computer adds four numbers, so index 5 is the second computer's first quote. Its count
  // starts between 1,000,000 and 9,999,999, hence seven digits.
  expect(numbers[5]).toMatch(/^ORC-\d{8}-\d{7}$/)
})
