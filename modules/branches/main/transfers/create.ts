/*
 * Opens a transfer between the own company and a linked one, or cancels one whose goods haven't
 * left. Creation settles which side gives, checks link and id, then either returns the row already
 * kept under that id or reads each line from the source and inserts the result in the hub. Neither
 * path moves stock.
 */
import { type Fields, textOf } from '../../../../common/fields'
import { sameTenant } from '../../../../main/database/companies/active-account'
import { statement } from '../../../../main/database/statements'
import { insertRow } from '../../../../main/database/write-row'
import { now } from '../../../../main/frame/clock'
import { currentActor } from '../actor'
import { companyOf, isHostOf } from '../hub/books'
import { ownCompany } from '../hub/companies'
import { hub, hubRow } from '../hub/hub'
import { searchedText } from '../hub/searched'
import { transfers } from '../hub/tables'
import { assertLinked } from '../links/links'
import { currentDetail, ownTransfer, type TransferDetail } from './detail'
import { type LineRequest, requestedLines, sourceLine } from './lines'
import { readTransfer, storedLines, type TransferRow } from './standing'

/** Transfers lie on this computer alone: one that belongs to only one of the two companies could never receive them. */
export function assertHostOfBoth(source: string, destination: string): void {
  for (const company of [companyOf(source), companyOf(destination)])
    if (!isHostOf(company))
      throw new Error(
        `Este computador não é o Host de ${company.name}. Transfira no computador que é Host das duas lojas.`,
      )
}

/**
 * Names and stock stay out of the comparison, so goods that changed since the first call still
 * count as the same choice. Order does matter: [[1,0,2],[3,0,1]] and its reverse are different
 * texts.
 */
const chosen = (lines: readonly LineRequest[]): string =>
  JSON.stringify(lines.map(({ productId, variantId, quantity }) => [productId, variantId, quantity]))

/** Prepares goods to leave, or asks the other company for some. Nothing moves yet. */
export function createTransfer(request: Fields): TransferDetail {
  const own = ownCompany()
  const kind = request.kind === 'request' ? 'request' : 'transfer'
  const other = textOf(request.other)
  // Whoever asks is the destination: with A as own and B as other, a request runs from B to A, a
  // transfer from A to B.
  const [source, destination] = kind === 'request' ? [other, own] : [own, other]
  assertLinked(source, destination)
  const id = textOf(request.requestId)
  if (!/^[A-Za-z\d-]{16,80}$/.test(id)) throw new Error('Identificador da transferência inválido.')
  const lines = requestedLines(request.lines)
  // The caller supplies the id, so a repeated call finds its own row and returns it before the
  // host check and without reading the source's goods again. The note isn't compared; the stored
  // one stays.
  const known = hubRow<TransferRow>('transfers', id)
  if (known) {
    const isSame =
      sameTenant(known.creator, own) &&
      sameTenant(known.source, source) &&
      sameTenant(known.destination, destination) &&
      chosen(storedLines(known)) === chosen(lines)
    if (!isSame) throw new Error('Identificador já utilizado para outra seleção. Atualize o pedido.')
    return currentDetail(known)
  }
  assertHostOfBoth(source, destination)
  // Read before the insert: one product that can't move, or 1.5 of something counted in UN, throws
  // and leaves no row behind.
  const goods = lines.map(line => sourceLine(companyOf(source), line))
  const note = textOf(request.note).slice(0, 1000)
  insertRow(hub(), transfers, {
    ...{ id, source, destination, kind, note },
    creator: own,
    lines: JSON.stringify(goods),
    created_by: JSON.stringify(currentActor()),
    created_at: now(),
    searched: searchedText(id, note, goods),
  })
  return currentDetail(hubRow<TransferRow>('transfers', id)!)
}

export function cancelTransfer({ id }: Fields): { ok: true } {
  const { row } = ownTransfer(id)
  // Once in transit the source's stock is already lowered. Cancelling changes nothing but the
  // status, so the goods would be missing from both companies.
  if (['transit', 'received'].includes(readTransfer(row).status))
    throw new Error('A saída já foi confirmada. Receba os itens e, se necessário, faça uma transferência de retorno.')
  statement(hub(), "UPDATE transfers SET status = 'cancelled' WHERE id = ?").run(row.id)
  return { ok: true }
}
