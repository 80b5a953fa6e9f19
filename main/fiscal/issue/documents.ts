import { type Fields, textOf } from '../../../common/fields'
import { inferFiscalDocumentType } from '../../../common/fiscal/document-type'
import { noteStanding } from '../../../common/fiscal/standing'
import { fiscalDocuments } from '../../database/schema/sales'
import { statement } from '../../database/statements'
import { updateRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import type { FiscalDocumentRow } from '../types'

/** A note of goods; practice and plain receipts leave rows as well. */
export const isNote = (row: Fields): boolean => ['nfe', 'nfce'].includes(inferFiscalDocumentType(row))

/** The documents that a sale has, newest first. Rows of older programs are put right on the way. */
export function authorizedFiscalDocumentsForSale(saleId: number): FiscalDocumentRow[] {
  const { db } = state
  return documentsOfSale(saleId)
    .filter(row => isNote(row) && noteStanding(row.status) === 'authorized')
    .map(row => {
      const type = inferFiscalDocumentType(row)
      if (row.document_type === type && textOf(row.model)) return row
      const right = {
        document_type: type,
        model: textOf(row.model) || (type === 'nfe' ? '55' : '65'),
        updated_at: now(),
      }
      updateRow(db, fiscalDocuments, row.id, right)
      return { ...row, ...right }
    })
}

/** Every attempt left a row; the newest comes first and is how the sale stands. */
export const documentsOfSale = (saleId: number): FiscalDocumentRow[] =>
  statement<FiscalDocumentRow>(state.db, 'SELECT * FROM fiscal_documents WHERE sale_id = ? ORDER BY id DESC').all(
    saleId,
  )

export const isProduction = ({ environment }: FiscalDocumentRow): boolean => environment.toLowerCase() === 'production'

/** The sale's real notes of goods, attempts included. */
export const realNotesOf = (saleId: number): FiscalDocumentRow[] =>
  documentsOfSale(saleId).filter(row => isProduction(row) && isNote(row))

const mayExist = ({ access_key, status }: FiscalDocumentRow) =>
  textOf(access_key) !== '' || ['maybe', 'waiting'].includes(noteStanding(status))

/** One sale never gets a note of each model. */
export function assertNoOtherModel(notes: readonly FiscalDocumentRow[], type: string): void {
  if (notes.some(row => inferFiscalDocumentType(row) !== type && mayExist(row)))
    throw new Error(
      'Há outro modelo fiscal aguardando confirmação. Consulte a nota existente antes de alterar o modelo.',
    )
}

export const newestDocumentOfSale = (saleId: number): FiscalDocumentRow | null =>
  statement<FiscalDocumentRow>(
    state.db,
    'SELECT * FROM fiscal_documents WHERE sale_id = ? ORDER BY id DESC LIMIT 1',
  ).get(saleId) ?? null
