import { ritaPin } from '../../shop'
import type { Place, Sold } from '../books'
import type { Day } from '../day'
import { rowsOf } from '../differences/read'
import { isForNobody } from '../rest'

/*
 * What the Host asks of the other registers. They do it as soon as they hear of it, and until then nobody there touches
 * what it is about.
 */

/** Of the others, as far as the cloud has heard of them. */
const salesElsewhere = ({ books, tills, company, sharesSales }: Day, host: Place): Sold[] =>
  [...tills.keys()]
    .filter(at => at !== host)
    .flatMap(at => books.soldAt(at))
    .filter(sale => {
      const known = company.account.sales.get(sale.uuid)
      // A register that was the Host may not have heard what was paid since.
      if (!known || books.debtElsewhere(sale)) return false
      // Where nobody tells who sold what, a dead computer's sales stay its own.
      return sharesSales || !isForNobody(company, known)
    })

export async function cancelFromOffice(day: Day, host: Place): Promise<string | null> {
  const sales = salesElsewhere(day, host)
  if (!sales.length) return null
  const sale = day.draw.one(sales)
  const request = { action: 'cancel', saleUuid: sale.uuid, reason: 'O cliente desistiu' }
  await day.host.invoke('host:sale-action', request)
  day.books.cancel(sale, { paysBack: !isClosed(day, sale) })
  return `cancela uma venda de ${sale.total} do caixa ${sale.at + 1}`
}

/** Or will be when the register hears of it: it does what it is asked one after the other. */
function isClosed({ books, tills }: Day, { at, uuid }: Sold): boolean {
  const [sold] = rowsOf(
    tills[at]!,
    `SELECT c.id, c.status FROM sales s JOIN cash_sessions c ON c.id = s.cash_session_id WHERE s.sync_uuid = '${uuid}'`,
  )
  return sold?.status === 'closed' || books.closings.some(one => one.at === at && one.session === sold?.id)
}

/** It was paid by Pix, not in cash. */
export async function correctPayment(day: Day, host: Place): Promise<string | null> {
  const sales = salesElsewhere(day, host).filter(({ onCredit }) => !onCredit)
  if (!sales.length) return null
  const sale = day.draw.one(sales)
  const find = day.host.db.prepare<[], number>("SELECT id FROM payment_methods WHERE code = 'pix_manual'")
  const request = { action: 'change_payment', saleUuid: sale.uuid, methodId: find.pluck().get()!, pin: ritaPin }
  await day.host.invoke('host:sale-action', request)
  day.books.pay(sale.at, -sale.cash)
  sale.cash = 0
  sale.settled = true
  return `corrige para Pix uma venda de ${sale.total} do caixa ${sale.at + 1}`
}

/** Somebody went home and left it open. */
export async function closeRegister(day: Day, host: Place): Promise<string | null> {
  const { books, draw, company } = day
  const open = [...company.account.cashSessions.values()].flatMap(({ deviceId, localId, details }) => {
    const at = company.account.devices.findIndex(({ id }) => id === deviceId)
    // One that is gone for good would never hear of it.
    return at !== host && at < day.tills.length && details.status === 'open' ? { at, session: Number(localId) } : []
  })
  if (!open.length) return null
  const { at, session } = draw.one(open)
  const target = { targetDeviceId: company.account.devices[at]!.id, cashSessionId: session }
  await day.host.invoke('host:cash-close', { ...target, authorizationPin: ritaPin })
  await day.host.invoke('host:cash-review', target)
  books.closings.push({ at, session })
  return `fecha e confere o caixa ${at + 1}`
}
