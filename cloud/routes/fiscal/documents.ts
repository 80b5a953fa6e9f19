/*
 * Lets a company look through the notes it has issued, fetch them and try failed ones again.
 * Search, analysis and export share one filter, matching, so the same criteria pick the same notes
 * in all three. Routes for a single note find it through noteOf, which refuses an unknown id.
 * Notes go out through view, and a retry changes the stored note itself.
 */
import { type CompanyAsk, type CompanyRoutes, pageOf, Refusal, text } from '../../ask'
import type { Company, FiscalNote, Json } from '../../state'
import { authorize, xmlOf } from './notes'
import { zip } from './zip'

export const documentRoutes: CompanyRoutes = {
  'POST /api/fiscal/documents/search': ({ company, body }) => {
    const found = matching(company, body)
    // pageOf reads its figures from query parameters, so those in the body are wrapped as such.
    // The total is counted before paging.
    const { rows, page, pages } = pageOf(
      found,
      new URLSearchParams({ page: text(body.page), pageSize: text(body.pageSize) }),
    )
    return { ok: true, documents: rows.map(view), pagination: { page, pages, totalPages: pages, total: found.length } }
  },
  'POST /api/fiscal/documents/analyze': ({ company, body }) => {
    const refused = matching(company, body).filter(({ status }) => status === 'rejected')
    return {
      ok: true,
      summary: `${refused.length} documento(s) com erro.`,
      groups: refused.length ? { 'NCM inexistente (778)': refused.length } : {},
      actions: refused.length ? ['Corrija o NCM do produto e emita novamente.'] : [],
    }
  },
  'GET /api/fiscal/documents/:id': ask => ({ ok: true, document: view(noteOf(ask)) }),
  'GET /api/fiscal/documents/:id/download': ask => {
    const note = noteOf(ask)
    // A rejected note is refused here, and the export leaves it out too.
    if (note.status === 'rejected') throw new Refusal(422, 'Documento fiscal sem XML disponível.')
    return { ok: true, fileName: `${note.accessKey}.xml`, contentBase64: base64(xmlOf(note)) }
  },
  'POST /api/fiscal/documents/:id/retry': ask => {
    const note = noteOf(ask)
    // Other notes come back unchanged. A pending note keeps its key; a rejected one gets a key
    // made for normal emission.
    if (['rejected', 'pending'].includes(note.status)) authorize(note)
    return { ok: true, document: view(note) }
  },
  'POST /api/fiscal/return': () => ({ ok: true }),
  'POST /api/fiscal/export': ({ company, body }) => {
    // Cancelled notes stay in, since they still have their key.
    const notes = matching(company, body).filter(({ accessKey, status }) => accessKey && status !== 'rejected')
    const files = notes.map(note => ({ name: `${note.accessKey}.xml`, content: xmlOf(note) }))
    return { ok: true, fileName: 'notas.zip', count: files.length, contentBase64: zip(files).toString('base64') }
  },
}

const base64 = (content: string) => Buffer.from(content).toString('base64')

function noteOf({ company, params }: CompanyAsk): FiscalNote {
  // Ids contain a colon, which may arrive encoded: 'production%3A12' finds 'production:12'.
  const note = company.fiscal.notes.get(decodeURIComponent(params[0]!))
  if (!note) throw new Refusal(422, 'Documento fiscal não encontrado.')
  return note
}

/**
 * 'new' is an internal status and shows as 'pending'; the status filter compares with this shown
 * value.
 */
const view = (note: FiscalNote) => ({
  id: note.id,
  documentType: 'nfce',
  model: '65',
  status: note.status === 'new' ? 'pending' : note.status,
  environment: note.environment,
  number: note.number,
  series: note.series,
  issueDate: note.issuedAt,
  total: note.total,
  partyName: note.partyName,
  accessKey: note.accessKey,
  protocol: note.protocol,
  cStat: note.cStat,
  errorMessage: note.message,
})

function matching({ fiscal }: Company, { dateFrom, dateTo, type, status, search, selectedIds }: Json): FiscalNote[] {
  // An empty selection means no restriction, not an empty result.
  const chosen = Array.isArray(selectedIds) && selectedIds.length ? new Set(selectedIds.map(String)) : null
  const [from, to, wanted] = [text(dateFrom), text(dateTo), text(search).toLowerCase()]
  // A blank or 'all' lets every note through.
  const is = (value: unknown, actual: string) => ['', 'all', actual].includes(text(value).toLowerCase())
  return [...fiscal.notes.values()]
    .filter(note => {
      // Days are compared as YYYY-MM-DD text, which sorts like dates. Both ends count: from and to
      // '2026-03-05' finds that whole day.
      const day = note.issuedAt.slice(0, 10)
      const words = `${note.number} ${note.partyName} ${note.accessKey}`.toLowerCase()
      return (
        (!chosen || chosen.has(note.id)) &&
        (!from || day >= from.slice(0, 10)) &&
        (!to || day <= to.slice(0, 10)) &&
        is(type, 'nfce') &&
        is(status, view(note).status) &&
        words.includes(wanted)
      )
    })
    .sort((one, other) => other.issuedAt.localeCompare(one.issuedAt))
}
