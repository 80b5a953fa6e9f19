/*
 * Runs a lookup job over many products and applies the names and photos chosen from its results.
 * Consulting starts a job, then asks for one result after another until it is done, paused, failed
 * or the dialog is closed; each row that arrives gets a first choice, which the user can change.
 * Applying sends the chosen ones in batches and removes them from the choices as they go through.
 * The token of the job ties all calls together, and the buttons keep consulting and applying from
 * running at the same time.
 */
import { useEffect, useRef, useState } from 'react'
import { rendererApi } from '../../shell/client'
import { errorMessage, withFullStop } from '../../shell/error-message'
import { Button } from '../../shell/kit/buttons/Button'
import { Check } from '../../shell/kit/choices/Check'
import { Dialog } from '../../shell/kit/dialogs/Dialog'
import { SearchInput } from '../../shell/kit/fields/SearchInput'
import { Figure } from '../../shell/kit/figures/Figure'
import { Head } from '../../shell/kit/figures/Head'
import { Notice } from '../../shell/kit/notices/Notice'
import { RefreshLine } from './RefreshLine'
import {
  applyInBatches,
  firstChoice,
  isChosen,
  type RefreshChoice,
  type RefreshProgress,
  type RefreshRow,
} from './refresh-run'

/**
 * State of the lookup job: the token names it in later calls, completed moves towards total, and
 * done ends the loop. The screen shows ignored as products without a valid code.
 */
type Job = { token: string; total: number; ignored: number; completed: number; done: boolean }

const pageSize = 20
const count = (value: number) => value.toLocaleString('pt-BR')
/**
 * Rounds down, so 199 of 200 reads 99% and 100% appears only when all are through. A whole of 0
 * gives 0 instead of dividing by it.
 */
const share = (part: number, whole: number) => (whole ? Math.min(100, Math.floor((part * 100) / whole)) : 0)

/** Looks names and photos up for many products, one at a time, and takes over what is chosen. */
export function CatalogRefreshDialog({
  ids,
  onClose,
  onApplied,
}: {
  /**
   * The products marked when the dialog was opened; when empty, the "selected" option is disabled.
   */
  ids: readonly number[]
  onClose(): void
  /**
   * Awaited after applying, so the dialog stays busy until it has settled.
   */
  onApplied(): Promise<unknown>
}) {
  const [selectedOnly, setSelectedOnly] = useState(ids.length > 0)
  const [names, setNames] = useState(false)
  const [job, setJob] = useState<Job>()
  const [rows, setRows] = useState<readonly RefreshRow[]>([])
  // Keyed by row key. Rows that were applied lose their entry here but stay in rows, so a missing
  // entry means there is nothing left to choose.
  const [choices, setChoices] = useState<ReadonlyMap<string, RefreshChoice>>(new Map())
  const [consulting, setConsulting] = useState(false)
  const [progress, setProgress] = useState<RefreshProgress>()
  const [applying, setApplying] = useState(false)
  const [notice, setNotice] = useState('')
  const [error, setError] = useState('')
  const [search, setSearch] = useState('')
  const [page, setPage] = useState(1)
  // Holds what the running loop must read fresh. The loop lives across many renders, and state
  // captured when it began would not show a later pause, close or tick of the names box.
  const run = useRef({ open: true, paused: false, token: '', names })
  run.current.names = names

  useEffect(() => {
    const { current } = run
    // Set again on mount because React's StrictMode runs the cleanup and then the effect once more
    // in development.
    current.open = true
    return () => {
      // Tells a running loop to stop, then ends the job if one was started. A failure to close is
      // ignored, as there is no dialog left to show it.
      current.open = false
      if (current.token) rendererApi.invoke('products:catalog-refresh:close', { token: current.token }).catch(() => {})
    }
  }, [])

  async function consult() {
    const { current } = run
    // The same button starts, pauses and continues. A click while running only raises the flag;
    // the request under way is finished and its row kept.
    if (consulting) {
      current.paused = true
      return setNotice('Pausando após a consulta atual...')
    }
    current.paused = false
    setConsulting(true)
    setNotice('')
    setError('')
    try {
      // Continuing takes up the existing job. The local copy is needed because setJob does not
      // change the job seen by this running call.
      let known = job
      if (!known) {
        // An empty list is sent for the choice of all products.
        const started = await rendererApi.invoke('products:catalog-refresh:start', {
          ids: selectedOnly ? [...ids] : [],
        })
        // The dialog was closed while the job was starting. The cleanup had no token yet, so the
        // job is closed here.
        if (!current.open)
          return void rendererApi.invoke('products:catalog-refresh:close', { token: started.token }).catch(() => {})
        current.token = started.token
        // With no products the job is done at once and no result is asked for.
        known = { ...started, completed: 0, done: started.total === 0 }
        setJob(known)
      }
      while (current.open && !current.paused && !known.done) {
        const { token } = current
        const { row, completed, done } = await rendererApi.invoke('products:catalog-refresh:next', { token })
        // An answer that comes after closing is dropped.
        if (!current.open) return
        known = { ...known, completed, done }
        setJob(known)
        // A step can bring progress without a row; the counters above have moved all the same.
        if (!row) continue
        setRows(before => [...before, row])
        // Reads the names setting at this moment, so ticking the box during a run also counts for
        // rows still to come.
        setChoices(before => new Map(before).set(row.key, firstChoice(row, current.names)))
      }
    } catch (failure) {
      // The job and the rows found so far stay, so another click continues with the same token.
      setError(errorMessage(failure))
    }
    // Removes the pausing message once the loop has really stopped.
    setNotice('')
    setConsulting(false)
  }

  // Follows the order of the rows, not of the map. Rows already applied have no choice any more
  // and fall out.
  const chosen = rows.map(({ key }) => choices.get(key)).filter(isChosen)

  async function apply() {
    setApplying(true)
    setError('')
    setNotice('')
    const { notice, failure, updated, batches } = await applyInBatches(
      chosen,
      choices => rendererApi.invoke('products:catalog-refresh:apply', { token: run.current.token, choices }),
      (progress, applied) => {
        setProgress(progress)
        setChoices(before => {
          const left = new Map(before)
          // Applied choices are taken out batch by batch, so after a failure a second click sends
          // only what is left.
          for (const { key } of applied) left.delete(key)
          return left
        })
      },
    )
    setNotice(notice)
    if (failure) {
      // When a later batch fails, the earlier ones stand; the message says so only if at least one
      // went through.
      const kept = batches
        ? ` ${updated} produto(s) já foram atualizados; as alterações concluídas foram mantidas.`
        : ''
      setError(withFullStop(errorMessage(failure)) + kept)
    }
    // Runs after a partial failure too, since some products have changed by then.
    if (batches) await onApplied()
    setApplying(false)
  }

  // Changes the choices of all rows that still have one, including those hidden by the filter or
  // on other pages. Applied rows are not brought back.
  const setAll = (change: (choice: RefreshChoice, row: RefreshRow) => RefreshChoice) =>
    setChoices(before => {
      const next = new Map(before)
      for (const row of rows) {
        const choice = next.get(row.key)
        if (choice) next.set(row.key, change(choice, row))
      }
      return next
    })

  const words = search.trim().toLocaleLowerCase('pt-BR')
  // An empty search matches every row.
  const found = rows.filter(({ name, barcode }) => `${name} ${barcode}`.toLocaleLowerCase('pt-BR').includes(words))
  // At least 1, so an empty result reads "1 de 1"; 41 matches make 3 pages.
  const pages = Math.max(1, Math.ceil(found.length / pageSize))
  const last = rows.at(-1)
  return (
    <Dialog
      title="Atualizar nomes e fotos"
      extraWide
      className="catalog-refresh"
      busy={applying}
      closeLabel="Fechar atualização"
      onClose={onClose}
      actions={
        <>
          <span className="start">{chosen.length} produto(s) com alteração escolhida</span>
          <Button disabled={applying} onClick={onClose}>
            Fechar
          </Button>
          <Button
            look="primary"
            busy={applying && 'Aplicando...'}
            disabled={consulting || !chosen.length}
            onClick={apply}
          >
            Aplicar em {chosen.length} produto(s)
          </Button>
        </>
      }
    >
      <Head
        above="CATÁLOGO DE PRODUTOS"
        title="Atualizar nomes e fotos pelo código de barras"
        below="Consulte todos os códigos e confira o resultado antes de aplicar."
      />
      <div className="tools">
        <select
          className="input"
          aria-label="Produtos"
          disabled={!!job || consulting}
          value={selectedOnly ? 'selected' : 'all'}
          onChange={event => setSelectedOnly(event.target.value === 'selected')}
        >
          <option value="all">Todos os produtos da empresa</option>
          <option value="selected" disabled={!ids.length}>
            Selecionados ({ids.length})
          </option>
        </select>
        <Button disabled={job?.done || applying} onClick={consult}>
          {job?.done
            ? 'Consulta concluída'
            : consulting
              ? 'Pausar consulta'
              : job
                ? 'Continuar consulta'
                : 'Consultar produtos'}
        </Button>
      </div>
      <p className="quiet">
        Usamos o código de barras já cadastrado para buscar as fotos. Preço, custo, estoque, códigos e grade de tamanhos
        e cores são preservados. Confira a foto sugerida e escolha outra quando necessário.
      </p>
      <Check
        checked={names}
        onChange={on => {
          setNames(on)
          // A title is held as its position in the row's list: 0 takes the first, −1 leaves the
          // name alone, as for rows without titles.
          setAll((choice, { titles }) => ({ ...choice, title: on && titles.length ? 0 : -1 }))
        }}
      >
        Atualizar também os nomes dos produtos (opcional)
      </Check>
      {job && (
        <>
          <p className="more">
            {job.done ? 'Consulta concluída' : consulting ? 'Consultando' : 'Consulta pausada'} {count(job.completed)}{' '}
            de {count(job.total)} • {share(job.completed, job.total)}%
          </p>
          <progress aria-label="Progresso da consulta" value={job.completed} max={job.total || 1} />
          <div className="figures">
            <Figure name="FOTOS ENCONTRADAS">{count(rows.filter(({ photos }) => photos.length).length)}</Figure>
            <Figure name="NOMES ENCONTRADOS">{count(rows.filter(({ titles }) => titles.length).length)}</Figure>
            <Figure name="FOTOS PARA ATUALIZAR">{count(chosen.filter(({ photo }) => photo >= 0).length)}</Figure>
            <Figure name="NOMES PARA ATUALIZAR">{count(chosen.filter(({ title }) => title >= 0).length)}</Figure>
          </div>
          <small className="quiet">
            {count(job.ignored)} sem código EAN/GTIN válido. As cotas das bases de consulta continuam valendo.
            {consulting && last && ` Último consultado: ${last.name} • ${last.barcode}`}
          </small>
        </>
      )}
      {progress && (
        <>
          <p>
            {applying ? 'Aplicando alterações' : 'Alterações processadas'}: {count(progress.done)} de{' '}
            {count(progress.total)} • {share(progress.done, progress.total)}% • {count(progress.updated)} produto(s)
            atualizado(s) • {count(progress.photos)} foto(s) • {count(progress.names)} nome(s)
          </p>
          <progress aria-label="Progresso das alterações" value={progress.done} max={progress.total || 1} />
        </>
      )}
      <Notice type="error">{error}</Notice>
      <Notice type="info">{notice}</Notice>
      {rows.length > 0 && (
        <>
          <div className="tools">
            <SearchInput
              label="Filtrar prévia"
              placeholder="Nome ou código de barras"
              value={search}
              onChange={text => {
                setSearch(text)
                // A narrower filter may have fewer pages than the one now open.
                setPage(1)
              }}
            />
            <Button onClick={() => setAll((choice, { found }) => ({ ...choice, enabled: found }))}>Marcar todos</Button>
            <Button onClick={() => setAll(choice => ({ ...choice, enabled: false }))}>Desmarcar todos</Button>
          </div>
          <ul className="bill refresh-rows">
            {found.slice((page - 1) * pageSize, page * pageSize).map(row => (
              <RefreshLine
                key={row.key}
                row={row}
                choice={choices.get(row.key)}
                disabled={applying}
                onChange={choice => setChoices(before => new Map(before).set(row.key, choice))}
              />
            ))}
          </ul>
          <p className="more">
            <Button look="ghost" disabled={page === 1} onClick={() => setPage(page - 1)}>
              Anterior
            </Button>
            Página {page} de {pages}
            <Button look="ghost" disabled={page >= pages} onClick={() => setPage(page + 1)}>
              Próxima
            </Button>
          </p>
        </>
      )}
    </Dialog>
  )
}
