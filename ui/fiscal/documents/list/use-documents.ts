/*
 * Holds the state of the documents page and talks to the main process for it. A search sends the
 * filters with page and size, keeps the documents of three types and updates result, ticks and
 * status together; pushes from the fiscal queue repeat it quietly. Searches may overlap, so a
 * counter lets just the newest one write. Actions such as retry and export go through the centre's
 * run, while hide rejects to its caller so that the PIN dialog can stay open.
 */
import { useRef, useState } from 'react'
import { documentTypeOf, isAuthorizedDocument } from '../../../../common/fiscal/readers'
import { fiscalRejectionMessage } from '../../../../common/fiscal/rejections'
import { recordOf } from '../../../../common/json'
import type { ResultOf } from '../../../../main/program/channels'
import { rendererApi } from '../../../shell/client'
import { errorMessage } from '../../../shell/error-message'
import { notify } from '../../../shell/kit/notices/notify'
import { usePush } from '../../../shell/layout/live/use-push'
import { useOnce } from '../../../shell/layout/use-once'
import { createRefreshScheduler } from '../../../shell/refresh-scheduler'
import { useCentre } from '../../centre/centre'
import { type Document, idOf } from '../document'
import { type Filters, firstFilters } from './filters'

type Found = { documents: Document[]; page: number; pages: number; total: number; pageSize: number }
type Selection = ReadonlySet<string | number>
const none: Selection = new Set()

type Search = { page?: number; pageSize?: number; filters?: Partial<Filters>; quiet?: boolean }

/** The company's documents, a page at a time, and what is done with several of them. */
export function useFiscalDocuments() {
  const { run } = useCentre()
  const [filters, setFilters] = useState(firstFilters)
  const [found, setFound] = useState<Found>()
  const [state, setState] = useState({ searching: true, error: '' })
  const [selected, setSelected] = useState(none)
  const [analysis, setAnalysis] = useState<ResultOf<'fiscal:documents:analyze'>>()
  const [saved, setSaved] = useState<{ fileName: string; count: number; at: Date }>()
  const latest = useRef(0)

  /** Quietly: the program itself looks again, and nobody loses what they ticked. */
  async function searchFiscalDocuments({
    page = found?.page ?? 1,
    pageSize = found?.pageSize ?? 25,
    filters: changes,
    quiet,
  }: Search = {}) {
    // The number of this call. If call 1 is slow and call 2 starts, latest is 2, and the answer or
    // failure of call 1 is dropped.
    const mine = ++latest.current
    // setFilters takes effect with the next render, so the request uses this merged copy.
    const asked = { ...filters, ...changes }
    if (changes) setFilters(asked)
    setState({ searching: true, error: '' })
    try {
      const answer = await rendererApi.invoke('fiscal:search', { ...asked, page, pageSize })
      if (mine !== latest.current) return
      const documents = answer.documents.filter(one => ['nfe', 'nfce', 'purchase'].includes(documentTypeOf(one)))
      const { total = documents.length, ...pages } = recordOf(answer.pagination) as Partial<Found>
      const ids = new Set<string | number>(documents.map(idOf))
      // What the server says about page, pages and size wins over what was asked: asking for page
      // 9 and being told 3 shows 3.
      setFound({ page, pages: 1, pageSize, ...pages, total, documents })
      // A quiet search keeps ticks that are still on the page: with a and b ticked and b and c
      // found, b stays. Any other search clears them, so no tick points to a row out of sight.
      setSelected(now => (quiet ? new Set([...now].filter(id => ids.has(id))) : none))
      setState({ searching: false, error: '' })
    } catch (failure) {
      if (mine !== latest.current) return
      const error = errorMessage(failure)
      setState({ searching: false, error })
      // The panel shows the error in place of the table only without earlier results, so otherwise
      // a notice has to tell it. A quiet failure raises no notice.
      if (found && !quiet) notify(error, 'error')
    }
  }

  // The scheduler and the first search are set up once. Through the ref they reach the function of
  // the current render, with its filters and page, not the first one's.
  const search = useRef(searchFiscalDocuments)
  search.current = searchFiscalDocuments
  const [changes] = useState(() => createRefreshScheduler(() => search.current({ quiet: true }), { delay: 2000 }))
  usePush('fiscal:queue-updated', changes.request)
  useOnce(() => {
    search.current()
    return () => {
      changes.dispose()
      // Makes an answer still on its way stale, so it writes nothing after the page is left.
      latest.current++
    }
  })

  return {
    ...state,
    filters,
    setFilter: (changes: Partial<Filters>) => setFilters(now => ({ ...now, ...changes })),
    found,
    selected,
    setSelected,
    analysis,
    closeAnalysis: () => setAnalysis(undefined),
    saved,
    search: searchFiscalDocuments,

    analyze: () =>
      run('analyze', async () => {
        const selectedIds = [...selected].map(String)
        setAnalysis(await rendererApi.invoke('fiscal:documents:analyze', { ...filters, selectedIds }))
      }),

    retryFiscalDocument: (document: Document) =>
      run('retry', async () => {
        try {
          const answer = await rendererApi.invoke('fiscal:document:retry', { id: idOf(document) })
          // The document may be wrapped in the answer or be the answer itself.
          const authorized = isAuthorizedDocument(recordOf(answer.document ?? answer))
          if (authorized) notify('Nota autorizada com segurança.')
          else notify(String(answer.message || 'Documento encaminhado para reprocessamento seguro.'), 'info')
        } catch (failure) {
          // Rethrown in the words for a rejection, for run to deal with; the list is not searched
          // again then.
          throw new Error(fiscalRejectionMessage(errorMessage(failure)))
        }
        // Awaited so that the action lasts until the list is fresh. A failing search handles its
        // own error and doesn't make the retry fail.
        await searchFiscalDocuments()
      }),

    downloadXml: (document: Document) =>
      run('download', async () => {
        const answer = await rendererApi.invoke('fiscal:document:download', { id: idOf(document) })
        if (!('canceled' in answer)) notify(`XML salvo: ${answer.fileName || 'documento fiscal'}`)
      }),

    print: (document: Document) =>
      run('print', async () => {
        const { filePath } = await rendererApi.invoke('fiscal:document:print', { id: idOf(document) })
        if (filePath) notify(`Sem impressora neste computador: consulta salva em ${filePath}.`, 'info', 8000)
      }),

    /** What is ticked, or all that the filters find. */
    exportAccountantPackage: () =>
      run(selected.size ? 'exportSelected' : 'export', async () => {
        const answer = await rendererApi.invoke('fiscal:export', {
          ...filters,
          selectedIds: [...selected].map(String),
          accountantMode: true,
          includeManifest: true,
          includeErrors: true,
          includePurchases: true,
        })
        // Leaves the line about the previous package as it was.
        if ('canceled' in answer) return
        const { fileName, count = 0 } = answer
        setSaved({ fileName: fileName || 'pacote-fiscal.zip', count, at: new Date() })
        notify(`${count} documento(s) salvos no pacote do contador: ${fileName || 'arquivo ZIP'}`)
      }),

    /** Fails with the sentence that the PIN dialog shows. */
    async hide(ids: string[], pin: string) {
      const message = 'Excluir registros fiscais selecionados da lista'
      // Whoever opens this screen has the right: only a strict check looks at the PIN.
      await rendererApi.invoke('operator:authorize', { permission: 'fiscal', message, pin, strict: true })
      // Reached only when the authorisation didn't throw, so a refused PIN removes nothing.
      const documents = found?.documents.filter(document => ids.includes(idOf(document)))
      const { count } = await rendererApi.invoke('fiscal:documents:hide', { ids, documents })
      notify(
        `${count} registro(s) com erro/cancelado(s) removido(s) da lista. Documento autorizado precisa ser cancelado antes.`,
        'warning',
      )
      // Not awaited: the dialog may close while the list reloads.
      searchFiscalDocuments()
    },
  }
}

export type FiscalDocuments = ReturnType<typeof useFiscalDocuments>
