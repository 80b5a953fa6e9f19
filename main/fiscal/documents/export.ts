/*
 * Gets the accountant's package from the cloud as base64, asks where to save it and records the
 * export in the audit log. The steps run in that order: a failed request opens no dialog, and a
 * cancelled dialog leaves no audit entry. Filters and selected ids go to the cloud as given, while
 * four options are kept apart so that a second request can leave them out.
 */
import { type Fields, numberOf, textOf } from '../../../common/fields'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { state } from '../../frame/state'
import { type CloudRecord, serverRequest } from '../../server/request'
import { type SavedFile, saveFile } from './save-file'
import type { DocumentFilters } from './search'

type Asked = DocumentFilters & {
  /** None: everything that the filters find. */
  selectedIds?: unknown
  accountantMode?: boolean
  includeManifest?: boolean
  includeErrors?: boolean
  includePurchases?: boolean
}

type Exported = SavedFile & { count?: number; selectedCount?: number }

/** The package for the accountant: the cloud makes it, this computer saves it. */
export async function exportFiscalDocuments(asked: Asked = {}): Promise<Exported> {
  const { dateFrom, dateTo, selectedIds } = asked ?? {}
  const selectedCount = Array.isArray(selectedIds) ? selectedIds.length : 0
  const answer = await askForPackage(asked ?? {})
  if (!textOf(answer.contentBase64))
    throw new Error('O servidor não retornou o pacote fiscal. Atualize o Cloud e tente novamente.')

  const saved = await saveFile(
    {
      title: selectedCount
        ? 'Salvar notas selecionadas para o contador'
        : 'Salvar pacote fiscal do período para o contador',
      names: [answer.fileName, packageName([dateFrom, dateTo], selectedCount)],
      filter: { name: 'Pacote fiscal ZIP', extensions: ['zip'] },
    },
    Buffer.from(textOf(answer.contentBase64), 'base64'),
  )
  if ('canceled' in saved) return saved
  const count = numberOf(answer.count)
  try {
    const details = { fileName: saved.fileName, count, selectedCount, dateFrom, dateTo }
    audit(state.currentOperator?.id, 'fiscal.accountant.export', details)
  } catch (error) {
    // The accountant's package is on the disk, whatever became of the note about it.
    appendRuntimeLog(`Exportação fiscal sem registro na auditoria: ${messageOf(error)}`)
  }
  return { ...saved, count, selectedCount }
}

/** Older clouds refuse fields that they don't know: they are asked again without them. */
async function askForPackage(asked: Asked): Promise<CloudRecord> {
  const ask = (body: object) =>
    serverRequest('/api/fiscal/export', { method: 'POST', body, timeout: 120_000, retries: 0 })
  // What remains in plain is the question that an older cloud understands. Three options are on
  // unless they are explicitly false; includePurchases is passed on as asked, without a default.
  const { accountantMode, includeManifest, includeErrors, includePurchases, ...plain } = asked
  const wanted = {
    accountantMode: accountantMode !== false,
    includeManifest: includeManifest !== false,
    includeErrors: includeErrors !== false,
    includePurchases,
  }
  try {
    return await ask({ ...plain, ...wanted })
  } catch (error) {
    // There is one second try at most: if the plain request fails too, its error goes to the
    // caller.
    if (refusesFields(error as Fields)) return ask(plain)
    throw error
  }
}

/**
 * Status and wording must both fit. A 500 that mentions a field, or a 422 without any of these
 * words in its message or body, is thrown on without a second request.
 */
const refusesFields = ({ status, message, body }: Fields): boolean =>
  [400, 422].includes(Number(status)) &&
  /campo|field|par[âa]metro|parameter|validation|inv[áa]lid/i.test(`${message} ${JSON.stringify(body ?? '')}`)

/** For a cloud that gives the package no name. */
function packageName(days: unknown[], selectedCount: number): string {
  // From 2026-03-01 to 2026-03-31 with three ids, the name holds
  // 2026-03-01-a-2026-03-31-3-selecionadas. One day alone stands without -a-; with none, the first
  // seven characters of the current time serve.
  const period = days.map(textOf).filter(Boolean).map(safePart).join('-a-') || now().slice(0, 7)
  return `QuorvoOnline-Contador-${period}${selectedCount ? `-${selectedCount}-selecionadas` : ''}.zip`
}

/**
 * For example, 01/03/2026 becomes 01-03-2026.
 */
const safePart = (text: string): string =>
  text
    .replace(/[^\wÀ-ÿ.-]+/g, '-')
    .replace(/-+/g, '-')
    .replace(/^-|-$/g, '')
    .slice(0, 70)
