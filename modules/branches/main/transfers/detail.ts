/*
 * Finds a transfer for the own company and turns it into what is shown. The row passes through
 * readTransfer, which joins it with its dispatch and arrival, and detailOf flattens the result.
 * While the transfer is still a draft or a request, each line is also tried against both
 * companies' present records to foretell the stock. The preview matches and adds up as the plan of
 * a reception does, so the two should be changed together.
 */
import { type Fields, numberOf } from '../../../../common/fields'
import { sameTenant } from '../../../../main/database/companies/active-account'
import { type Actor, storedActor } from '../actor'
import { companyOf, faultOf } from '../hub/books'
import { ownCompany } from '../hub/companies'
import { hubRow } from '../hub/hub'
import { assertLinked } from '../links/links'
import { assertCompatible, matchRecord, matchVariant, NeedsChoice, type Sides } from '../records/match'
import { movableProduct, variantOfLine } from '../records/products'
import { snapshotOf } from '../records/snapshot'
import {
  addingUp,
  type Figures,
  type LineRequest,
  landingKey,
  type ReceivedLine,
  type SentLine,
  type SourceLine,
  sourceLine,
} from './lines'
import { type ReadTransfer, readTransfer, storedLines, type TransferRow, type TransferStatus } from './standing'

/**
 * The before and after figures are there as far as they are known: goods that have left carry the
 * source's two, a preview the destination's two.
 */
export type ShownLine = SourceLine & {
  sourceBefore?: number
  sourceAfter?: number
  destinationBefore?: number
  destinationAfter?: number
  /** The other company has no such product yet. */
  destinationNew?: boolean
  /** Keeps the goods from leaving until one of the two is put right. */
  previewError?: string
  /** What whoever receives the goods will have to choose. */
  previewNote?: string
}

export type TransferDetail = {
  id: string
  source: string
  destination: string
  sourceName: string
  destinationName: string
  kind: string
  createdAt: string
  createdBy: Actor
  note: string
  status: TransferStatus
  lines: ShownLine[]
  /**
   * An empty time and a null actor mean that the step hasn't happened; receiptLines is likewise
   * empty until the goods arrive.
   */
  dispatchedAt: string
  dispatchedBy: Actor | null
  receivedAt: string
  receivedBy: Actor | null
  receiptLines: ReceivedLine[]
}

/** A transfer of this company; both still have to know each other. */
export function ownTransfer(id: unknown): { own: string; row: TransferRow } {
  const own = ownCompany()
  const row = hubRow<TransferRow>('transfers', id)
  // An unknown id and a transfer between two other companies give the same message. Either side
  // passes here, so callers that need the source or the destination in particular check that
  // themselves.
  if (!row || ![row.source, row.destination].some(side => sameTenant(side, own)))
    throw new Error('Transferência não encontrada nesta empresa.')
  assertLinked(row.source, row.destination)
  return { own, row }
}

/** What the screen shows of goods that have left: the records that travel with them are the other company's matter. */
const shown = ({ product, variant, batches, ...line }: SentLine): ShownLine => line

/**
 * Once the goods have left, the lines come from the dispatch, with the source's figures at that
 * moment. Until then they come from the row, as the goods stood when the transfer was created.
 */
export function detailOf({ transfer, sent, arrived, status }: ReadTransfer): TransferDetail {
  const { id, source, destination, kind, note, created_at, created_by } = transfer
  return {
    id,
    source,
    destination,
    sourceName: companyOf(source).name,
    destinationName: companyOf(destination).name,
    kind,
    createdAt: created_at,
    createdBy: storedActor(created_by),
    note,
    status,
    lines: sent?.lines.map(shown) ?? storedLines(transfer),
    dispatchedAt: sent?.at ?? '',
    dispatchedBy: sent?.by ?? null,
    receivedAt: arrived?.at ?? '',
    receivedBy: arrived?.by ?? null,
    receiptLines: arrived?.lines ?? [],
  }
}

export const currentDetail = (row: TransferRow): TransferDetail => detailOf(readTransfer(row))

export function transferDetail({ id }: Fields): TransferDetail {
  const { row } = ownTransfer(id)
  const detail = currentDetail(row)
  // After departure the recorded figures are history and must not be reckoned again; a cancelled
  // transfer gets no preview either.
  if (!['draft', 'requested'].includes(detail.status)) return detail
  return { ...detail, lines: previewed(row, detail.lines) }
}

/** What each line would do today, in both companies. */
function previewed({ source, destination }: TransferRow, lines: readonly ShownLine[]): ShownLine[] {
  const sides = { from: companyOf(source), to: companyOf(destination) }
  // One tally serves all lines, so those that land on the same record continue from each other:
  // with 5 in stock, lines of 2 and 3 show 5 to 7 and then 7 to 10.
  const add = addingUp()
  return lines.map(line => {
    try {
      // Today's values cover the stored ones, while the quantity stays as it was asked for.
      const current = { ...line, ...sourceLine(sides.from, line) }
      try {
        const { before, after, isNew } = landing(sides, line, add)
        return { ...current, destinationBefore: before, destinationAfter: after, destinationNew: isNew }
      } catch (error) {
        // A missing choice is for the receiver to settle, so the line keeps its fresh source
        // figures and gets a note. Any other error goes on to the outer catch, which falls back to
        // the stored line and fills previewError.
        if (!(error instanceof NeedsChoice)) throw error
        return { ...current, previewNote: error.message }
      }
    } catch (error) {
      return { ...line, previewError: faultOf(error) }
    }
  })
}

function landing(sides: Sides, line: LineRequest, add: ReturnType<typeof addingUp>): Figures & { isNew: boolean } {
  const { from } = sides
  const product = movableProduct(from, line.productId)
  const variant = variantOfLine(from, product, line.variantId)
  const snapshot = snapshotOf(from, product)
  const target = matchRecord(sides, 'products', snapshot)
  assertCompatible(sides, snapshot, target)
  // Undefined both for goods without a size and for a size that the destination lacks. The flag in
  // the next step tells them apart: a missing size starts from nothing, even when its product has
  // stock.
  const size = target && variant && matchVariant(sides, target, variant)
  const stock = stockOfLanding(target, size, variant !== undefined)
  return { ...add(landingKey(line, target, size), stock, line.quantity), isNew: !target }
}

/** What is there already: of the size where one comes, nothing for what is still to be made. */
export const stockOfLanding = (target: Fields | undefined, size: Fields | undefined, isSized: boolean): number =>
  numberOf((isSized ? size : target)?.stock)
