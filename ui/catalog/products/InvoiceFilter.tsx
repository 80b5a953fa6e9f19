/*
 * Narrows the product list to what came in with chosen supplier invoices. The search text is sent
 * after a pause in typing, and the options that come back are searched again here and grouped by
 * day. What is chosen, invoices and dates alike, is not kept here but in the query of the product
 * list, so each change goes through ask and the marks are drawn from what the query then holds.
 */
import { useEffect, useRef, useState } from 'react'
import type { InvoiceFilterOption } from '../../../main/invoices/archive/types'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { Button } from '../../shell/kit/buttons/Button'
import { Check } from '../../shell/kit/choices/Check'
import { Field } from '../../shell/kit/fields/Field'
import { SearchInput } from '../../shell/kit/fields/SearchInput'
import { Head } from '../../shell/kit/figures/Head'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { notify } from '../../shell/kit/notices/notify'
import { formatDate, shopDay } from '../../shell/words/dates'
import { filtersInvoices } from './filters'
import type { ProductList } from './use-product-list'

/**
 * Each key starts the wait anew, so quick typing leads to one request and not to one per letter.
 */
const typingPauseMs = 220

/**
 * The issue date stands in when the import date is empty. A day that comes out empty is headed
 * 'Sem data'.
 */
const dayOf = ({ imported_at, issue_date }: InvoiceFilterOption) => shopDay(imported_at || issue_date)

/** The options by the day on which they came in, in the order in which the first of each day arrives. */
function invoicesByDay(
  options: readonly InvoiceFilterOption[],
  search: string,
): [day: string, InvoiceFilterOption[]][] {
  // An empty search lets all options through, as any text includes the empty one.
  const words = search.trim().toLocaleLowerCase('pt-BR')
  // A Map keeps its keys in the order of their first insertion, so the days follow the order of
  // the options and are not sorted here.
  const days = new Map<string, InvoiceFilterOption[]>()
  for (const option of options) {
    const { import_code, number, access_key, supplier_name, issue_date, imported_at } = option
    // Searching these again narrows the options already at hand while the new answer is still
    // awaited.
    const texts = [import_code, number, access_key, supplier_name, issue_date, imported_at]
    // One text must hold the whole search: a supplier's name and a number typed together find
    // nothing unless a single text has both.
    if (
      !texts.some(text =>
        String(text ?? '')
          .toLocaleLowerCase('pt-BR')
          .includes(words),
      )
    )
      continue
    const day = dayOf(option)
    days.set(day, [...(days.get(day) ?? []), option])
  }
  return [...days]
}

/** The products that came with certain supplier invoices. */
export function InvoiceFilter({ list, onOpenInvoice }: { list: ProductList; onOpenInvoice(id: number): void }) {
  const { query, ask } = list
  const [search, setSearch] = useState('')
  const [options, setOptions] = useState<InvoiceFilterOption[]>([])
  const [loading, setLoading] = useState(false)
  // Numbers the requests, so that a slow answer to an older search cannot replace a newer one.
  const latest = useRef(0)

  // Runs on mounting as well, with an empty search, which brings the first options.
  useEffect(() => {
    const mine = ++latest.current
    const timer = setTimeout(async () => {
      // Set when the request leaves, not while the typing is waited out.
      setLoading(true)
      try {
        const answer = await rendererApi.invoke('fiscal:purchase:filter-options', { limit: 250, search: search.trim() })
        if (mine === latest.current) setOptions(answer)
      } catch (failure) {
        // The options of the last good answer stay as they are. A failure that has been overtaken
        // is not told at all.
        if (mine === latest.current)
          notify(errorMessage(failure, 'Não foi possível carregar as notas de entrada.'), 'error')
      }
      // An overtaken request leaves this to the one that follows it; otherwise the note would
      // vanish while that one is still loading.
      if (mine === latest.current) setLoading(false)
    }, typingPauseMs)
    // Clearing the timer stops a request that has not left yet; raising the number makes one under
    // way count for nothing, after unmounting too. If the first run took 1, this makes it 2 and
    // the next run takes 3, so an answer to 1 no longer fits.
    return () => {
      latest.current++
      clearTimeout(timer)
    }
  }, [search])

  const days = invoicesByDay(options, search)
  // Hands over a whole new list: with 4 and 9 chosen, unmarking 4 gives just 9. An id stays chosen
  // while the search hides its invoice, since nothing here removes it but its own mark or the
  // clearing button.
  const toggle = (id: number, on: boolean) =>
    ask({ invoiceIds: on ? [...query.invoiceIds, id] : query.invoiceIds.filter(chosen => chosen !== id) })
  return (
    <section className="aside" aria-label="Notas de entrada">
      <Head
        above="RASTREIO DE ENTRADAS"
        title="Filtrar pelos lançamentos das notas"
        below="Marque uma ou várias notas. A data do lançamento separa o histórico e abre a nota completa."
      >
        {filtersInvoices(query) && (
          <Button look="ghost" onClick={() => ask({ invoiceIds: [], importedFrom: '', importedTo: '' })}>
            Limpar filtro
          </Button>
        )}
      </Head>
      <SearchInput
        label="Pesquisar notas"
        placeholder="Código da importação, número, chave ou fornecedor..."
        value={search}
        onChange={setSearch}
      />
      <div className="fields">
        <Field label="Importada de">
          <input
            className="input"
            type="date"
            value={query.importedFrom}
            onChange={event => ask({ importedFrom: event.target.value })}
          />
        </Field>
        <Field label="Até">
          <input
            className="input"
            type="date"
            min={query.importedFrom}
            value={query.importedTo}
            onChange={event => ask({ importedTo: event.target.value })}
          />
        </Field>
      </div>
      {loading && <p role="status">Carregando notas...</p>}
      {!loading && !days.length && (
        <EmptyState
          title="Nenhuma nota nova encontrada"
          text="As notas antigas permanecem sem código. As próximas importações aparecerão aqui automaticamente."
        />
      )}
      {days.map(([day, invoices]) => (
        <fieldset key={day} aria-label={day ? formatDate(day) : 'Sem data'}>
          <small className="quiet">
            {day ? formatDate(day) : 'Sem data'} • {invoices.length} nota(s)
          </small>
          {invoices.map(invoice => (
            <div key={invoice.id} className="more">
              <Check checked={query.invoiceIds.includes(invoice.id)} onChange={on => toggle(invoice.id, on)}>
                <span className="two">
                  {invoice.import_code} • NF {invoice.number || 'sem número'} • {invoice.supplier_name}
                  <small className="quiet">
                    {invoice.product_count} produto(s) • {invoice.created_count} novo(s) • {invoice.updated_count}{' '}
                    atualizado(s)
                  </small>
                </span>
              </Check>
              <Button look="ghost" title="Abrir esta nota" onClick={() => onOpenInvoice(invoice.id)}>
                {day ? formatDate(day) : 'Abrir nota'}
              </Button>
            </div>
          ))}
        </fieldset>
      ))}
    </section>
  )
}
