import { number, Refusal, records, text } from '../ask'
import type { Company, Json } from '../state'
import { kindOf, sellOnPhone } from './phone'

/** The bills that waiters' phones have open: what the till does meanwhile they don't hear. */
const opened = new Map<string, Json>()

/** A waiter's phone opens the bill of a table as the Host has told it. */
export function openOnPhone({ tenantId, master }: Company, code: string): void {
  const table = records(master.snapshot?.restaurantTables).find(row => text(row.code) === code)
  if (!table || !records(table.items).length) throw new Refusal(422, `The cloud knows no bill of table ${code}.`)
  opened.set(`${tenantId}:${code}`, table)
}

/** It charges what it has open; the Host may hear of it some minutes later. */
export function chargeOnPhone(company: Company, code: string, how: string, minutesAgo = 0): void {
  const bill = `${company.tenantId}:${code}`
  if (!opened.has(bill)) openOnPhone(company, code)
  const table = opened.get(bill)!
  const total = number(table.remainingCents) / 100
  const { payload } = sellOnPhone(company, {
    items: records(table.items).map(item => ({
      ...{ catalogKey: text(item.catalogKey), size: text(item.variant_name) },
      ...{ quantity: number(item.quantity), price: number(item.unit_price) },
    })),
    payments: [{ kind: kindOf(how), amount: total }],
    tableCode: code,
    printReceipt: false,
  })
  Object.assign(payload, { total, createdAt: new Date(Date.now() - minutesAgo * 60_000).toISOString() })
  opened.delete(bill)
}
