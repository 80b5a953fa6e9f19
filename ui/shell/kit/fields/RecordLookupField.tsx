import { Check, LoaderCircle, type LucideIcon, Package, Search, UserRound, X } from 'lucide-react'
import { type KeyboardEvent, useEffect, useId, useRef, useState } from 'react'
import { currency } from '../../../../common/money'
import { rendererApi } from '../../client'
import { errorMessage } from '../../error-message'
import { Button } from '../buttons/Button'
import { Icon } from '../buttons/Icon'
import { IconButton } from '../buttons/IconButton'
import { Suggestions, suggesting } from '../choices/Suggestions'

export type LookupKind = 'product' | 'customer' | 'supplier' | 'vendor' | 'employee'

/** A product or a person as the searches answer them; a form may know only the id. */
export type LookupRecord = {
  id: number | string
  name?: string
  sku?: string | null
  barcode?: string | null
  stock?: number
  unit?: string | null
  cost?: number
  product_type?: string
  reference?: string | null
}

type Request = (channel: string, payload: unknown) => Promise<unknown>

export type RecordLookupFieldProps = {
  kind?: LookupKind
  /** Where neither a product nor a person is looked for. */
  icon?: LucideIcon
  value?: LookupRecord | null
  onChange(record: LookupRecord | null): void
  /** Name of the hidden field that carries the id in a form. */
  name?: string
  label?: string
  placeholder?: string
  required?: boolean
  disabled?: boolean
  /** What is looked for first, where somebody wrote it elsewhere. */
  search?: string
  request?: Request
}

const pageSize = 20
const typingPauseMs = 220
const mainProcess = rendererApi.invoke as Request

/** Links a form to one record: type a part of it, choose it from the list. */
export function RecordLookupField({
  kind = 'product',
  icon = kind === 'product' ? Package : UserRound,
  value,
  onChange,
  name,
  label = 'Pesquisar cadastro',
  placeholder = kind === 'product' ? 'Nome, código, SKU ou barras' : 'Nome, documento ou código',
  required = false,
  disabled = false,
  search: first = '',
  request = mainProcess,
}: RecordLookupFieldProps) {
  const listId = useId()
  const input = useRef<HTMLInputElement>(null)
  const [query, setQuery] = useState(first)
  const [open, setOpen] = useState(false)
  const [results, setResults] = useState<LookupRecord[]>([])
  const [more, setMore] = useState(false)
  const [searching, setSearching] = useState(false)
  const [error, setError] = useState('')
  const [active, setActive] = useState(0)
  const [fetched, setFetched] = useState<LookupRecord | null>(null)
  const [attempt, setAttempt] = useState(0)
  /** Enter was faster than the answer, as a scanner is. */
  const [going, go] = useState(false)

  const isProduct = kind === 'product'
  const linkedId = value?.id || ''
  const linked = !!linkedId
  const shown = value?.name ? value : fetched && fetched.id === Number(linkedId) ? fetched : null
  const listed = open && !linked && !disabled
  const idOnly = linked && !value?.name && !isProduct

  const search = useRef(request)
  search.current = request

  useEffect(() => {
    input.current?.setCustomValidity(required && !linked ? 'Pesquise e selecione um cadastro da lista.' : '')
  }, [required, linked])

  useEffect(() => {
    if (!idOnly) return
    let wanted = true
    search.current('operations:lookup', { kind, id: linkedId }).then(
      answer => wanted && setFetched(rowsOf(answer)[0] ?? null),
      // The number stands in for the name.
      () => {},
    )
    return () => {
      wanted = false
    }
  }, [idOnly, kind, linkedId])

  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt repeats the same search.
  useEffect(() => {
    if (!listed) return
    let wanted = true
    setSearching(true)
    setError('')
    setResults([])
    setActive(0)
    const text = query.trim()
    const timer = setTimeout(
      async () => {
        try {
          const answer = isProduct
            ? await search.current('pos:products-page', { search: text, page: 1, pageSize, sort: 'alphabetical' })
            : await search.current('operations:lookup', { kind, search: text })
          if (wanted) {
            const rows = rowsOf(answer)
            setMore(rows.length === pageSize)
            setResults(rows.filter(row => !isProduct || row.product_type !== 'service'))
          }
        } catch (failure) {
          if (wanted) setError(errorMessage(failure, 'Não foi possível pesquisar.'))
        }
        if (wanted) setSearching(false)
      },
      query ? typingPauseMs : 0,
    )
    return () => {
      wanted = false
      clearTimeout(timer)
    }
  }, [listed, query, kind, isProduct, attempt])

  function choose(record: LookupRecord) {
    onChange(record)
    setQuery('')
    setOpen(false)
    setFetched(null)
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: what is chosen then is told to whoever asks now.
  useEffect(() => {
    if (!going || (searching && listed)) return
    go(false)
    const [only, another] = results
    if (listed && query.trim() && only && !another) choose(only)
  }, [going, searching, listed])

  function clear() {
    onChange(null)
    setQuery('')
    setFetched(null)
    setOpen(true)
    input.current?.focus()
  }

  function onKeyDown(event: KeyboardEvent) {
    if (event.key === 'Escape' && listed) {
      // Only the list: a dialog around it stays open.
      event.stopPropagation()
      setOpen(false)
    }
    if (event.key === 'ArrowDown' || event.key === 'ArrowUp') {
      event.preventDefault()
      setOpen(true)
      const step = event.key === 'ArrowDown' ? 1 : -1
      setActive(at => Math.max(0, Math.min(results.length - 1, at + step)))
    }
    if (event.key === 'Enter' && listed) {
      event.preventDefault()
      const record = results[active]
      if (record) choose(record)
      else go(searching)
    }
  }

  const state = searching && listed ? LoaderCircle : linked ? Check : Search
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only notices that the focus has left.
    <div
      className="operation-lookup437"
      onBlur={event => {
        if (!event.currentTarget.contains(event.relatedTarget)) setOpen(false)
      }}
    >
      {name && <input type="hidden" name={name} value={linkedId} />}
      <div className={`input operation-lookup437-input${linked ? ' selected' : ''}`}>
        <Icon of={icon} />
        <input
          ref={input}
          {...suggesting(listId, listed, results[active] && active)}
          aria-label={label}
          placeholder={placeholder}
          required={required}
          disabled={disabled}
          readOnly={linked}
          value={linked ? (shown?.name ?? `Cadastro #${linkedId}`) : query}
          onFocus={() => !linked && setOpen(true)}
          onClick={() => !linked && setOpen(true)}
          onChange={event => {
            setQuery(event.target.value)
            setOpen(true)
            go(false)
          }}
          onKeyDown={onKeyDown}
        />
        <span className="lookup-state" aria-busy={state === LoaderCircle || undefined}>
          <Icon of={state} />
        </span>
        {linked && <IconButton icon={X} label={`Limpar ${label}`} disabled={disabled} onClick={clear} />}
      </div>
      {/* A form may know a product by its name alone: nothing is said of its stock then. */}
      {linked && shown && (!isProduct || shown.stock !== undefined) && (
        <small className="quiet">{isProduct ? stockLine(shown) : personLine(shown)}</small>
      )}
      {listed && (
        <div className="popup menu lookup-list">
          {searching && <p role="status">Pesquisando…</p>}
          {!searching && error && (
            <div role="alert">
              <p>{error}</p>
              <Button onMouseDown={event => event.preventDefault()} onClick={() => setAttempt(attempt + 1)}>
                Tentar novamente
              </Button>
            </div>
          )}
          {!searching && !error && results.length === 0 && (
            <p role="status">Nenhum cadastro encontrado. Tente outro nome ou código.</p>
          )}
          <Suggestions
            id={listId}
            label={label}
            rows={results}
            rowKey={row => row.id}
            active={active}
            onPoint={setActive}
            onPick={choose}
          >
            {(row, isActive) => (
              <>
                <span className="two">
                  <b>{row.name}</b>
                  <small className="quiet">{isProduct ? productLine(row) : row.reference || `Código ${row.id}`}</small>
                </span>
                {isActive && <Icon of={Check} />}
              </>
            )}
          </Suggestions>
          {more && results.length > 0 && (
            <small className="quiet">Mostrando {results.length} resultados. Digite mais para refinar.</small>
          )}
        </div>
      )}
    </div>
  )
}

function rowsOf(answer: unknown): LookupRecord[] {
  const rows = (answer as { rows?: unknown } | null)?.rows
  return Array.isArray(rows) ? rows : []
}

const stockOf = ({ stock, unit }: LookupRecord) => `${(Number(stock) || 0).toLocaleString('pt-BR')} ${unit || 'UN'}`

const stockLine = (product: LookupRecord) => `Estoque ${stockOf(product)} • custo ${currency(product.cost)}`

const productLine = (product: LookupRecord) =>
  `${product.sku || product.barcode || `#${product.id}`} • estoque ${stockOf(product)} • ${currency(product.cost)} de custo`

const personLine = (person: LookupRecord) => `${person.reference || `Código ${person.id}`} • cadastro vinculado`
