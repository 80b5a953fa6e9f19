import { textOf } from '../../../common/fields'
import { noteStanding } from '../../../common/fiscal/standing'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { withFiscalIssueLock } from '../locks'
import type { FiscalDocumentRow } from '../types'
import { documentsOfSale, isNote } from './documents'
import { issueFiscalDocument } from './issue'
import { isUnanswered } from './unanswered'

/* Until somebody knows whether a sale has a note, nothing may be built on its having none. */

type Attempt = Pick<FiscalDocumentRow, 'id' | 'access_key' | 'status'>

/** Whether these attempts leave a note that may exist: of those with one key the newest says how the note stands. */
export function hasUnconfirmedNote(attempts: readonly Attempt[]): boolean {
  const inOrder = [...attempts].sort((one, other) => one.id - other.id)
  const latest = new Map(inOrder.map(attempt => [textOf(attempt.access_key), attempt]))
  latest.delete('')
  return [...latest.values()].some(isOpen)
}

/** Who has a key was on the way to the tax office, and an error is no answer of theirs. */
const isOpen = ({ status }: Attempt): boolean =>
  ['maybe', 'waiting'].includes(noteStanding(status)) || textOf(status).toLowerCase() === 'error'

export const isNoteInDoubt = (saleId: number, notes = documentsOfSale(saleId).filter(isNote)): boolean =>
  isUnanswered(saleId) || hasUnconfirmedNote(notes)

/**
 * Ends the doubt by asking once more: the same sale gets the same note. Gives whether it is known now. For who holds the
 * sale's lock.
 */
export async function askAgain(saleId: number): Promise<boolean> {
  if (!isNoteInDoubt(saleId)) return true
  const context = tenantRequestContext()
  try {
    await issueFiscalDocument(saleId, 'nfce')
  } catch (error) {
    assertTenantRequestContext(context)
    // A refusal is an answer, too.
    appendRuntimeLog(`Nota da venda ${saleId} consultada outra vez: ${messageOf(error)}`)
  }
  return !isNoteInDoubt(saleId)
}

/** The same for who holds no lock. What is under way for the sale is waited for. */
export async function askAgainInTurn(saleId: number): Promise<void> {
  if (!isNoteInDoubt(saleId)) return
  const context = tenantRequestContext()
  await withFiscalIssueLock<unknown>(saleId, () => {
    assertTenantRequestContext(context)
    return askAgain(saleId)
  })
  assertTenantRequestContext(context)
}
