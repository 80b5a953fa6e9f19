/*
 * Confirms that a transfer's goods leave the source. Once the side, the earlier state and the host
 * are checked, each line lowers stock and lots, and an event keeps the lines with copies of the
 * records and lots that the reception will work from. The hub's row is marked and the changed
 * goods are announced after that.
 */
import { type Fields, textOf } from '../../../../common/fields'
import { sameTenant } from '../../../../main/database/companies/active-account'
import { durably } from '../../../../main/database/durable'
import { now } from '../../../../main/frame/clock'
import { state } from '../../../../main/frame/state'
import { takeFromLots } from '../../../../main/stock/batches'
import { companyOf } from '../hub/books'
import { goodsChanged } from '../records/changed'
import { movableProduct, variantOfLine } from '../records/products'
import { snapshotOf } from '../records/snapshot'
import { assertHostOfBoth } from './create'
import { currentDetail, detailOf, ownTransfer, type TransferDetail } from './detail'
import type { LotPortion, SentLine, SourceLine } from './lines'
import { moveLine, noteTransfer, writeEvent } from './move'
import { markMoved, readTransfer, sendId, storedLines } from './standing'

/** The goods leave. Pressed twice, they have left once. */
export function dispatchTransfer({ id }: Fields): TransferDetail {
  const { own, row } = ownTransfer(id)
  if (!sameTenant(row.source, own)) throw new Error('Entre na empresa de origem para confirmar a saída.')
  const known = readTransfer(row)
  // Tested ahead of the status: goods that have left count as sent, whatever else the row says.
  if (known.sent) return detailOf(known)
  if (known.status === 'cancelled') throw new Error('Transferência cancelada.')
  assertHostOfBoth(row.source, row.destination)
  const stamp = now()
  const lines = storedLines(row)
  // Stock, lots, event and note stand or fall together. If the third line lacks stock, the first
  // two must not stay lowered with no event to account for them.
  durably(state.db, () => {
    const sent = lines.map(line => sendLine(line, row.id, own, stamp))
    writeEvent(sendId(row.id), sent, stamp)
    noteTransfer('dispatch', {
      id: row.id,
      destination: row.destination,
      lines: sent.map(({ productId, variantId, quantity, sourceBefore, sourceAfter }) => ({
        ...{ id: productId, variantId, quantity },
        before: sourceBefore,
        after: sourceAfter,
      })),
    })
  })
  // Marked after the transaction, so a dispatch that fails leaves no row claiming that the goods
  // have gone.
  markMoved(row.id, false)
  goodsChanged(lines.map(({ productId }) => productId))
  // The row in hand was read before the marking, so the flag is set on a copy of it.
  return currentDetail({ ...row, dispatched: 1 })
}

function sendLine(line: SourceLine, transfer: string, own: string, stamp: string): SentLine {
  const from = companyOf(own)
  const { quantity } = line
  const product = movableProduct(from, line.productId)
  const variant = variantOfLine(from, product, line.variantId)
  // Unit and codes must still be those of the stored line; a changed name doesn't matter. An empty
  // unit counts as UN, just as in sourceLine, or products without one would never match.
  const isSame =
    (textOf(product.unit) || 'UN') === line.unit &&
    textOf(product.barcode) === line.barcode &&
    textOf(variant?.barcode) === line.variantBarcode
  if (!isSame) throw new Error('O cadastro mudou desde o pedido. Cancele e crie uma transferência atualizada.')
  const snapshot = snapshotOf(from, product)
  const { before, after } = moveLine(from, product, variant, { transfer, way: 'out', quantity, stamp })
  // Each portion holds what was taken, not what the lot had: 5 units may leave as 3 from one lot
  // and 2 from the next, each with its own cost and dates.
  const batches = takeFromLots(line.productId, line.variantId || null, quantity, stamp).map(
    ({ lot, taken }): LotPortion => ({
      lot_code: lot.lot_code,
      expiration_date: textOf(lot.expiration_date),
      purchase_date: textOf(lot.purchase_date),
      cost: lot.cost,
      quantity: taken,
    }),
  )
  // Null rather than undefined, because JSON would drop an undefined key and the receipt plan
  // tests for variant !== null.
  return { ...line, sourceBefore: before, sourceAfter: after, product: snapshot, variant: variant ?? null, batches }
}
