/*
 * Takes goods that have left into the destination, first as a plan and then for real. Both start
 * from the lines kept at dispatch and the same choices, keyed by the source's product id. The plan
 * matches each line and turns its failure into text on that line. The reception copies or finds
 * the records, raises stock and stores lots in one transaction, where a single failure stops
 * everything. The arrival event closes that transaction; the row is marked and the changes
 * announced afterwards.
 */
import { type Fields, idOf, numberOf, textOf } from '../../../../common/fields'
import { isRecord } from '../../../../common/json'
import { sameTenant } from '../../../../main/database/companies/active-account'
import { durably } from '../../../../main/database/durable'
import { productBatches } from '../../../../main/database/schema/stock'
import { insertRow } from '../../../../main/database/write-row'
import { now } from '../../../../main/frame/clock'
import { state } from '../../../../main/frame/state'
import { companyOf, faultOf } from '../hub/books'
import { goodsAdded, goodsChanged } from '../records/changed'
import { assertCodesAreFree, assertSizeCodeIsFree, type Copied, copyProduct, copyVariant } from '../records/copy'
import { assertCompatible, matchRecord, matchVariant, type Sides } from '../records/match'
import { activeVariants, movableProduct } from '../records/products'
import { currentDetail, detailOf, ownTransfer, stockOfLanding, type TransferDetail } from './detail'
import { addingUp, type Figures, landingKey, type ReceivedLine, type SentLine, type SourceLine } from './lines'
import { moveLine, noteTransfer, writeEvent } from './move'
import { markMoved, type ReadTransfer, readTransfer, receiveId } from './standing'

/**
 * The figures are partial because a line that fails carries its error in place of target and
 * stock.
 */
export type PlannedLine = SourceLine &
  Partial<Figures> & {
    /** The records here for which the goods are meant; 0 for one that is still to be made. */
    targetId?: number
    /**
     * Also 0 when the goods have no size at all.
     */
    targetVariantId?: number
    targetName?: string
    error?: string
  }

export type ReceivePlan = { transfer: TransferDetail; lines: PlannedLine[] }

/**
 * A missing key means undecided, which is not the same as 0. From {"7": 12, "8": 0, "9": ""} come
 * 7 to 12 and 8 to 0, while 9 is left out; Number('') is 0, so keeping it would ask for a new
 * record.
 */
type Choices = Map<number, number>

/** What somebody has chosen for a product of the other company; 0 for a new record. */
const choicesOf = (matches: unknown): Choices =>
  new Map(
    Object.entries(isRecord(matches) ? matches : {}).flatMap(([product, target]) =>
      target === null || target === '' ? [] : [[idOf(product), Number(target)] as const],
    ),
  )

/**
 * Shared by plan and reception, so both refuse alike: goods without a size have no place on a
 * product whose stock is divided among active sizes.
 */
const gridRefusal = 'O destino possui variações; selecione um produto sem grade para este item.'

/** What the reception would do, line by line, without writing anything. */
export function planReceipt({ id, matches }: Fields): ReceivePlan {
  const { own, row } = ownTransfer(id)
  if (!sameTenant(row.destination, own)) throw new Error('Entre na loja de destino para conferir o recebimento.')
  const known = readTransfer(row)
  if (!known.sent) throw new Error('Aguarde a confirmação da saída na origem.')
  const sides = { from: companyOf(row.source), to: companyOf(own) }
  const choices = choicesOf(matches)
  // Two products of the source may be matched to one here, so the second line has to start where
  // the first ended.
  const add = addingUp()
  const lines = known.sent.lines.map((sent): PlannedLine => {
    // Set apart so that the copied records and the lots stay out of the plan's lines.
    const { product, variant, batches, ...line } = sent
    try {
      const target = matchRecord(sides, 'products', product, choices.get(line.productId))
      assertCompatible(sides, product, target)
      if (target && !variant && activeVariants(sides.to, target.id).length) throw new Error(gridRefusal)
      const size = target && variant ? matchVariant(sides, target, variant) : undefined
      // What will have to be made needs codes that nobody here uses: the whole product when there
      // is no target, or just the size when the product exists without it. A match needs neither
      // check.
      if (!target) assertCodesAreFree(product)
      else if (variant && !size) assertSizeCodeIsFree(idOf(target.id), variant)
      return {
        ...line,
        targetId: idOf(target?.id),
        targetVariantId: idOf(size?.id),
        targetName: textOf(target?.name) || 'Criar cadastro no destino',
        ...add(landingKey(line, target, size), stockOfLanding(target, size, variant !== null), line.quantity),
      }
    } catch (error) {
      return { ...line, error: faultOf(error) }
    }
  })
  return { transfer: detailOf(known), lines }
}

/** The goods arrive. Pressed twice, they have arrived once. */
export function receiveTransfer({ id, matches, confirmed }: Fields): TransferDetail {
  const { own, row } = ownTransfer(id)
  if (!sameTenant(row.destination, own)) throw new Error('Entre na loja de destino para receber.')
  const known = readTransfer(row)
  // Comes before the test of confirmed, so a repeated call gets the finished reception even
  // without it, and new choices no longer have any effect.
  if (known.arrived) return detailOf(known)
  if (!known.sent) throw new Error('A saída ainda não foi confirmada.')
  // Nothing but the boolean will do; 1 or the text "true" is refused.
  if (confirmed !== true) throw new Error('Confira todos os produtos recebidos antes de confirmar.')
  const sides = { from: companyOf(row.source), to: companyOf(own) }
  // A later line may fail when earlier ones have already made records and raised stock; the
  // transaction takes all of that back.
  const lines = durably(state.db, () => takeIn(known, sides, choicesOf(matches)))
  markMoved(row.id, true)
  goodsChanged(lines.map(({ productId }) => productId))
  if (lines.some(({ created }) => created)) goodsAdded()
  return currentDetail({ ...row, dispatched: 1, received: 1 })
}

function takeIn({ transfer, sent }: ReadTransfer, sides: Sides, choices: Choices): ReceivedLine[] {
  const stamp = now()
  // Present for certain, as receiveTransfer has refused a transfer that hasn't left.
  const goods = sent!.lines
  const records = new Map<number, Copied>()
  const landed = new Map<string, number>()
  /** One choice holds for all lines of a product, and a new one is made once. */
  const recordOf = ({ productId, product }: SentLine): Copied => {
    // The record is copied at the product's first line and reused for the rest, so copyProduct
    // must be told then of all the sizes that this transfer brings. A line without a size adds 0
    // to the set.
    const sizes = new Set(goods.filter(line => line.productId === productId).map(({ variantId }) => variantId))
    const copied = records.get(productId) ?? copyProduct(sides, product, { choice: choices.get(productId), sizes })
    records.set(productId, copied)
    return copied
  }
  const lines = goods.map((line): ReceivedLine => {
    const { id, created } = recordOf(line)
    // Looked up for each line and not kept with the copies, since an earlier line may have raised
    // the stock of this same record.
    const product = movableProduct(sides.to, id)
    if (!line.variant && activeVariants(sides.to, id).length) throw new Error(gridRefusal)
    const size = line.variant ? copyVariant(sides, product, line.variant) : undefined
    const { quantity } = line
    const place = `${id}:${idOf(size?.id)}`
    // Counts the landings on one record, because moveLine builds its key from the record here and
    // not from the source's. Two products that both land on 40 get keys ending in :in:40 and
    // :in:40:2; without the turn the second would pass for the first.
    const turn = (landed.get(place) ?? 0) + 1
    landed.set(place, turn)
    const moved = moveLine(sides.to, product, size, { transfer: transfer.id, way: 'in', quantity, stamp, turn })
    storeLots(line, product, size, transfer.id, stamp)
    return {
      productId: id,
      variantId: idOf(size?.id),
      sourceProductId: line.productId,
      sourceVariantId: line.variantId,
      quantity,
      created,
      ...moved,
    }
  })
  // Written last, when the ids and figures of each line are known, and still inside the
  // transaction.
  writeEvent(receiveId(transfer.id), lines, stamp)
  noteTransfer('receive', { id: transfer.id, source: transfer.source, lines })
  return lines
}

/** The lots that left there, as they are: what expires first over there does so here. */
function storeLots({ batches }: SentLine, product: Fields, size: Fields | undefined, transfer: string, stamp: string) {
  // Goods that left without lots store none here. A portion starts with its full quantity
  // available, and its supplier is that of the product here, as the portion brings none along.
  for (const portion of batches)
    insertRow(state.db, productBatches, {
      ...portion,
      product_id: idOf(product.id),
      variant_id: idOf(size?.id) || null,
      supplier_id: numberOf(product.supplier_id) || null,
      available_quantity: portion.quantity,
      notes: `Transferência ${transfer}`,
      source: 'branch_transfer',
      status: 'active',
      created_at: stamp,
      updated_at: stamp,
    })
}
