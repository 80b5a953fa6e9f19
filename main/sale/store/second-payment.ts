import { idOf } from '../../../common/fields'
import { storedRecord } from '../../../common/json'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { unsealed } from '../agreement/seal'
import type { Checkout } from '../checkout/checkout'
import { type ChargedDocument, type SalePart, saleParts } from '../parts'
import type { SaleRow } from './store-sale'

/*
 * A sale whose money came in after somebody else had paid its document is stored without it. It is still a payment for
 * that document: where the other one is taken back, this one holds it.
 */

/** What a notice knows of the other payment; those of older versions know nothing. */
export type OtherPayment = { document?: Pick<ChargedDocument, 'part' | 'origin'>; heldBy?: number | null }

const rulesOf = ({ document }: OtherPayment): SalePart['paidTwice'] =>
  saleParts.find(({ name }) => name === document?.part)?.paidTwice

/** Who has the document that an agreed sale was made for. */
export function otherPaymentOf({ payload, requestId, documentLost, calledOff }: Checkout): OtherPayment {
  if (!documentLost || calledOff || !payload.agreement) return {}
  const { part, origin } = unsealed(payload.agreement, requestId).document!
  const document = { part, origin }
  return { document, heldBy: rulesOf({ document })?.holderOf(origin) }
}

const saleRow = (id: number) => statement<SaleRow>(state.db, 'SELECT * FROM sales WHERE id = ?').get(id)

const isTakenBack = (id: number) => ['cancelled', 'refunded'].includes(saleRow(id)?.status ?? '')

/** Whether the other payment still stands beside this one. */
export function isPaidBesides(other: OtherPayment, sale: SaleRow): boolean {
  const { document, heldBy } = other
  return rulesOf(other)?.isPaidBesides?.(document!.origin, sale) ?? !(heldBy && isTakenBack(heldBy))
}

type Second = OtherPayment & { noticeId: number; sale: SaleRow }

/** The sales that somebody was told to take back, and that still stand, oldest first. */
const secondPayments = (): Second[] =>
  statement<{ id: number; details: string }>(
    state.db,
    `SELECT id, details FROM audit_logs WHERE action = 'sale.paid_twice' AND details ->> 'document' IS NOT NULL
     ORDER BY id`,
  )
    .all()
    .flatMap(({ id, details }) => {
      const { saleId, ...other } = storedRecord<OtherPayment & { saleId: number }>(details)
      const sale = saleRow(idOf(saleId))
      return sale && !isTakenBack(sale.id) ? { ...other, noticeId: id, sale } : []
    })

/** Such a sale, by what it was made for. */
export const secondPaymentOf = <Origin>(part: string, isIt: (origin: Origin) => boolean): SaleRow | undefined =>
  secondPayments().find(({ document }) => document?.part === part && isIt(document.origin as Origin))?.sale

/** A sale is being taken back: what somebody else has paid, too, goes to that payment. Part of a transaction. */
export function handOverDocument(saleId: number, stamp = now()): void {
  const [next, ...others] = secondPayments().filter(({ heldBy }) => heldBy === saleId)
  if (!next) return
  rulesOf(next)?.handOver(next.document!.origin, { from: saleRow(saleId)!, to: next.sale, stamp })
  for (const { noticeId } of others)
    statement(state.db, "UPDATE audit_logs SET details = json_set(details, '$.heldBy', ?) WHERE id = ?").run(
      next.sale.id,
      noticeId,
    )
}

/** What is true of a sale once its document is another one's; nothing is changed. */
export function asIfHandedOver<Answer>(saleId: number, read: () => Answer): Answer {
  const { db } = state
  if (!secondPayments().some(({ heldBy }) => heldBy === saleId)) return read()
  db.exec('BEGIN IMMEDIATE')
  try {
    handOverDocument(saleId)
    return read()
  } finally {
    // A failing disk may have taken it back already.
    if (db.inTransaction) db.exec('ROLLBACK')
  }
}
