/*
 * Keeps the documents of tutors and pets: a row describes each file, and the file itself lies in a
 * folder on the computer. addDocument checks whom the document is about, has a file chosen and
 * copied, then writes row, access note and timeline entry in one transaction. If that fails, the
 * copy is removed again, so no file stays behind without a row. openDocument goes the other way,
 * from the id to the row and its stored path.
 */
import { randomUUID } from 'node:crypto'
import { rm } from 'node:fs/promises'
import { wholeDate } from '../../../../common/dates'
import { type Fields, idOf, textOf } from '../../../../common/fields'
import { petDocumentAccess, petDocuments } from '../../../../main/database/schema/pets'
import { statement } from '../../../../main/database/statements'
import { insertRow } from '../../../../main/database/write-row'
import { now } from '../../../../main/frame/clock'
import { state } from '../../../../main/frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../../../main/frame/tenant-context'
import { notePetChange, petshopChanged } from '../frame/changed'
import { given, shortened } from '../frame/form'
import { addTimeline } from '../frame/timeline'
import type { DocumentRow } from '../records'
import { type KeptFile, keepChosenFile, openKeptFile } from './document-store'
import { partyOf } from './party'

export type DocumentListRow = DocumentRow & { customer_name: string | null; pet_name: string | null }

/** What lies in the folders of tutors and pets, the latest first. */
export const listDocuments = ({
  customerId,
  petId,
  category,
}: {
  /**
   * Filters left out arrive in the query as 0 or an empty text, which it takes as no restriction.
   * Those given must all match.
   */
  customerId?: number
  petId?: number
  category?: string
} = {}): DocumentListRow[] =>
  statement<DocumentListRow>(
    state.db,
    `SELECT d.*, c.name AS customer_name, p.name AS pet_name FROM petshop_documents d
       LEFT JOIN customers c ON c.id = d.customer_id LEFT JOIN customer_pets p ON p.id = d.pet_id
     WHERE d.status = 'active' AND (@customer = 0 OR d.customer_id = @customer) AND (@pet = 0 OR d.pet_id = @pet)
       AND (@category = '' OR d.category = @category)
     ORDER BY d.created_at DESC, d.id DESC LIMIT 500`,
  ).all({ customer: idOf(customerId), pet: idOf(petId), category: shortened(category, 50) })

export type DocumentForm = {
  customerId?: number | null
  petId?: number | null
  appointmentId?: number | null
  category?: string
  /** Left empty, the name of the file. */
  title?: string
  visibility?: string
  expiresOn?: string
}

/** Lets somebody choose a file and puts a copy of it into the folder of a tutor or pet. */
export async function addDocument(
  form: DocumentForm = {},
): Promise<{ canceled: true } | (DocumentRow & { canceled?: undefined })> {
  // Taken before the file dialog, which may stay open for long.
  const company = tenantRequestContext()
  // A wrong pet is refused before somebody looks for the file.
  aboutWhom(form)
  // From here on a copy lies on the disk, so what follows must either store its row or remove it.
  const file = await keepChosenFile()
  if (!file) return { canceled: true }
  try {
    // The company may have changed while the file was chosen and copied. storeDocument uses the
    // current database, so without this check the row could end up with another company.
    assertTenantRequestContext(company)
    return storeDocument(form, file)
  } catch (error) {
    // With force, a file that is already gone raises no error of its own, which would take the
    // place of the real one.
    await rm(file.filePath, { force: true })
    throw error
  }
}

/**
 * Runs twice for each document: before the dialog, where just its errors matter, and again in
 * storeDocument, since pet or appointment may have gone meanwhile. No appointment is stored as
 * null, not as 0.
 */
function aboutWhom(form: Fields) {
  const appointmentId = idOf(given(form, 'appointment_id'))
  if (appointmentId && !statement(state.db, 'SELECT 1 FROM petshop_appointments WHERE id = ?').get(appointmentId))
    throw new Error('O atendimento deste documento não foi encontrado.')
  return { ...partyOf(form), appointment_id: appointmentId || null }
}

function storeDocument(form: Fields, { fileName, filePath, extension, mimeType, sizeBytes, sha256 }: KeptFile) {
  const { db } = state
  const about = aboutWhom(form)
  const stamp = now()
  // The limit holds for the file's name as well: without a title, a name of 250 characters is cut
  // to 220.
  const title = (textOf(form.title) || fileName).slice(0, 220)
  // db.transaction returns a function, which the parentheses at the end call. Its body must stay
  // synchronous; an error in it undoes row, access note and timeline entry together, and
  // addDocument then removes the file.
  const document = db.transaction((): DocumentRow => {
    const id = insertRow(db, petDocuments, {
      ...about,
      category: shortened(form.category, 50) || 'other',
      title,
      file_name: fileName,
      file_path: filePath,
      file_extension: extension,
      mime_type: mimeType,
      size_bytes: sizeBytes,
      sha256,
      visibility: shortened(form.visibility, 30) || 'private',
      expires_on: wholeDate(given(form, 'expires_on')),
      uploaded_by: state.currentOperator?.id ?? null,
      sync_uuid: randomUUID(),
      created_at: stamp,
      updated_at: stamp,
    })
    noteAccess(id, 'upload', { originalName: fileName, sha256 })
    addTimeline({
      customerId: about.customer_id,
      petId: about.pet_id,
      type: 'document',
      title: `Documento: ${title}`,
      entity: { type: 'document', id },
    })
    return statement<DocumentRow>(db, 'SELECT * FROM petshop_documents WHERE id = ?').get(id)!
  })()
  // After the commit, so a document that was rolled back is never announced. sha256 is the file's
  // hash here, not the function of that name.
  notePetChange('petshop.document.uploaded', { id: document.id, sha256 })
  petshopChanged('do documento Pet Shop')
  return document
}

/**
 * It writes through the current database, so within storeDocument the note belongs to the running
 * transaction, while for openDocument it stands alone and remains even if opening fails.
 */
const noteAccess = (documentId: number, action: 'upload' | 'open', details: Fields) =>
  insertRow(state.db, petDocumentAccess, {
    document_id: documentId,
    user_id: state.currentOperator?.id ?? null,
    action,
    details_json: JSON.stringify(details),
    created_at: now(),
  })

/** Shows a document with the computer's own program. Who tried to is noted before anybody knows whether it works. */
export function openDocument({ id }: { id: number }): Promise<{ ok: true }> {
  const document = statement<DocumentRow>(
    state.db,
    "SELECT * FROM petshop_documents WHERE id = ? AND status = 'active'",
  ).get(idOf(id))
  // Thrown at once and not as a rejected promise, because the function is not async; failures
  // while opening arrive as a rejection.
  if (!document) throw new Error('Documento não encontrado.')
  noteAccess(document.id, 'open', {})
  notePetChange('petshop.document.opened', { id: document.id })
  // The path comes from the row as stored. openKeptFile refuses it when it lies outside the
  // document folders or when the file is not on this computer.
  return openKeptFile(document.file_path)
}
