/*
 * Adds customers and bills at the Host without any sale. The Host is asked first and the books
 * follow, so that they hold nothing it has refused.
 */
import type { Day } from '../day'
import { firstNames } from './selling'

export async function writeDown(day: Day): Promise<string> {
  const mark = day.newCustomer(day.books.host)
  const name = day.draw.one(firstNames)
  // The mark stands in both number fields. Names repeat, so it is the mark that tells customers
  // apart.
  await day.host.invoke('db:insert', { table: 'customers', data: { name, phone: mark, whatsapp: mark } })
  return `cadastra ${name} ${mark}`
}

/** Something that the shop must pay, or that a customer owes it without having bought anything. */
export async function bill(day: Day): Promise<string> {
  const { books, draw } = day
  const amount = 10 + draw.below(400)
  // This is false when chance says no and undefined when the Host has no customer in the books;
  // either way the bill becomes a payable one.
  const customer = draw.chance(0.5) && books.customers.find(({ at }) => at === books.host)
  await day.host.invoke('finance:save', {
    type: customer ? 'receivable' : 'payable',
    description: 'Conta do mês',
    amount,
    due_date: '2026-08-10',
    ...(customer ? { customer_id: day.customerId(books.host, customer.mark) } : { person: 'Companhia de luz' }),
  })
  if (customer) books.debts.push({ at: books.host, mark: customer.mark, sale: '', madeAt: '', open: amount })
  else books.bills.push({ at: books.host, amount })
  return customer ? `anota que ${customer.mark} deve ${amount}` : `anota uma conta de ${amount}`
}
