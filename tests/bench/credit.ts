/*
 * Times receiving store credit, first without an amount and then one unit of an installment, on
 * the open ones from the highest id down.
 */
import type { Db } from '../../main/database/connection'
import { ownerPin } from '../example-shop/record'
import type { Line } from '../program/line'
import { heading, note, time } from './figures'

export async function measureCredit(line: Line, db: Db): Promise<void> {
  heading('Store credit with 5,000 open debts among 20,000')
  const open = db
    .prepare<[], number>("SELECT id FROM credit_installments WHERE status IN ('open', 'overdue') ORDER BY id DESC")
    .pluck()
    .all()
  const receive = (run: number, amount?: number) =>
    line.invoke('credit:receive', { installmentId: open[run]!, amount, pin: ownerPin, paymentMethod: 'Dinheiro' })
  // With two warm runs this takes places 0 to 63 in steps of three, and the parts begin at 100, so
  // none is met twice.
  note({ name: 'credit:receive', ms: await time(20, run => receive(3 * run)), limit: { ms: 200 } })
  const part = await time(20, run => receive(100 + 3 * run, 1))
  note({ name: 'credit:receive, a part', ms: part, limit: { ms: 200 } })
}
