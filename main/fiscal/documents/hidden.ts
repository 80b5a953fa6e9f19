/*
 * Keeps the ids of documents that the search leaves out, in one setting, and adds to them once the
 * documents have passed the checks. Every document is gathered and judged before the setting is
 * written, so a refusal leaves the list as it was. An empty request ends early, without asking the
 * cloud or writing an audit entry.
 */
import { type Fields, listOf, textOf } from '../../../common/fields'
import { isAuthorizedDocument, isRemovableDocument } from '../../../common/fiscal/readers'
import { storedList } from '../../../common/json'
import { audit } from '../../frame/audit'
import { getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { askForDocument, documentIn } from './cloud-document'

const mostHidden = 5000

/** Documents that this computer no longer lists, oldest first. The cloud keeps them. */
export const hiddenDocumentIds = (): string[] => storedList(getSetting('fiscal_hidden_document_ids')).map(String)

type Asked = { ids?: unknown; documents?: unknown }

/** Takes failed and cancelled documents off the list: all of those asked for, or none. */
export async function hideFiscalDocuments(asked: Asked): Promise<{ ok: true; count: number; blocked?: [] }> {
  const given = Array.isArray(asked?.ids) ? asked.ids : []
  const ids = [...new Set(given.map(textOf))].filter(Boolean)
  if (!ids.length) return { ok: true, count: 0 }

  const company = tenantRequestContext()
  const shown = new Map(listOf(asked.documents).map(document => [textOf(document.id), document]))
  const documents: Fields[] = []
  // A failed lookup gives an empty record instead of breaking the loop, so the checks below decide
  // about that id along with the others.
  for (const id of ids) documents.push(shown.get(id) ?? (await askForDocument(id).then(documentIn, () => ({}))))
  assertTenantRequestContext(company)

  const authorized = documents.filter(isAuthorizedDocument).length
  if (authorized) throw new Error(`${authorized} documento(s) autorizado(s) precisam ser cancelados antes da exclusão.`)
  if (!documents.every(isRemovableDocument))
    throw new Error('Somente documentos com erro, rejeitados ou cancelados podem ser removidos da lista.')

  state.db.transaction(() => {
    // The end of the list is kept: with 5000 ids stored and 2 new ones, the 2 oldest drop out and
    // the search shows those documents again.
    const hidden = [...new Set([...hiddenDocumentIds(), ...ids])].slice(-mostHidden)
    setSetting('fiscal_hidden_document_ids', JSON.stringify(hidden))
    audit(state.currentOperator?.id, 'fiscal.documents.hidden', { ids, rule: 'errors_or_cancelled_only' })
  })()
  return { ok: true, count: ids.length, blocked: [] }
}
