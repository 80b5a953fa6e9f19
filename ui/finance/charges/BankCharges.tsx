/*
 * Lists charges with a filter, a total and pages, and hands each one to a `ChargeEntry`. The
 * charges and the actions on them come from `useCharges`, which also asks the providers in the
 * background and reloads the list. Each render narrows that list by the filter, remembers which
 * charges were in sight, and cuts out one page. The entries share one `charges` object, so an
 * action in one of them locks the buttons of the others.
 */
import './charges.css'
import { useDeferredValue, useRef, useState } from 'react'
import { currency, roundCurrency } from '../../../common/money'
import { Button } from '../../shell/kit/buttons/Button'
import { Options } from '../../shell/kit/fields/ChoiceField'
import { SearchInput } from '../../shell/kit/fields/SearchInput'
import { Head } from '../../shell/kit/figures/Head'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { Loading } from '../../shell/kit/lists/Loading'
import { Notice } from '../../shell/kit/notices/Notice'
import { ChargeEntry } from './ChargeEntry'
import { type ChargeFilter, chargesInSight, dueOf, everyCharge, kindChoices, statusChoices } from './charge'
import { type Charges, type ChargesOf, useCharges } from './use-charges'

/**
 * With 23 charges found there are 3 pages, and the last one holds 3.
 */
const onPage = 10

/** The bank slips and Pix codes of booklets, as their providers know them while somebody looks. Another sale begins anew. */
export const BankCharges = (
  props: ChargesOf & { initialKind?: ChargeFilter['kind']; initialStatus?: ChargeFilter['status'] },
) => <Panel key={`${props.customerId} ${props.creditSaleId}`} {...props} />

/**
 * The initial kind and status are read at mounting only. They are not part of the key, so changing
 * them alone leaves the filter as it is. The status `open` takes in overdue charges too.
 */
function Panel({
  initialKind = '',
  initialStatus = 'open',
  ...of
}: ChargesOf & { initialKind?: ChargeFilter['kind']; initialStatus?: ChargeFilter['status'] }) {
  const charges = useCharges(of)
  const [filter, setFilter] = useState<ChargeFilter>({ search: '', kind: initialKind, status: initialStatus })
  const [asked, turn] = useState(1)
  // Goes back to the first page, as the old page number belonged to another list.
  const ask = (change: Partial<ChargeFilter>) => {
    setFilter({ ...filter, ...change })
    turn(1)
  }
  // The fields show `filter` at once, while the list follows with `sought` when React has time, so
  // typing does not wait for a long list.
  const sought = useDeferredValue(filter)
  // The ids already in sight belong to one filter object, compared by identity. They are replaced
  // during the render and not in an effect, because the next step already reads them.
  const sight = useRef({ of: sought, seen: new Set<number>() })
  if (sight.current.of !== sought) sight.current = { of: sought, seen: new Set() }
  // This also adds the ids it finds to `seen`. A charge found as open and paid a moment later
  // therefore stays in the list until the filter object changes.
  const found = chargesInSight(charges.charges ?? [], sought, sight.current.seen)
  // An empty list still counts as one page. `asked` may lie beyond the end when the list shrinks:
  // on page 3 of 23 charges, a drop to 18 leaves 2 pages, and page 2 is shown.
  const pages = Math.max(1, Math.ceil(found.length / onPage))
  const page = Math.min(asked, pages)
  // `busy` belongs to the loading of the list, `running` names the action under way. The section
  // is marked as busy only while there is no list yet.
  const { busy, running, error, told } = charges
  return (
    <section className="charges" aria-busy={(busy && !charges.charges) || undefined}>
      <Head
        above="DOCUMENTOS E PAGAMENTOS"
        title={of.creditSaleId ? 'Boleto da venda' : 'Boletos e Pix'}
        below="Abra o documento bancário, salve em PDF ou compartilhe o link."
      >
        <Button
          busy={busy && !charges.charges && 'Carregando…'}
          disabled={busy || !!running}
          onClick={() => {
            // A copy with the same values is still a new object, so `seen` starts empty and
            // charges paid meanwhile leave the list of open ones. Reloading alone would keep them.
            setFilter({ ...filter })
            charges.reload()
          }}
        >
          Atualizar lista
        </Button>
      </Head>
      {/* The slips of one sale are seen at a glance. */}
      {(!of.creditSaleId || (charges.charges?.length ?? 0) > onPage) && <Filters of={filter} onChange={ask} />}
      <p className="overview">
        {found.length} cobrança(s) • Saldo em aberto{' '}
        <b>{currency(roundCurrency(found.reduce((sum, charge) => sum + dueOf(charge), 0)))}</b>
        <small className="quiet" role="status">
          {consultedText(charges)}
        </small>
      </p>
      <Notice type="error">{error && `Não foi possível concluir. ${error}`}</Notice>
      <Notice type={told?.type}>{told?.message}</Notice>
      <div>
        {found.slice((page - 1) * onPage, page * onPage).map(charge => (
          <ChargeEntry key={charge.id} charge={charge} by={charges} leads={!of.customerId} open={found.length === 1} />
        ))}
      </div>
      {!charges.charges && !error && <Loading />}
      {charges.charges && !found.length && !error && (
        <EmptyState
          title="Nenhuma cobrança neste filtro"
          text="Mude a situação ou limpe a pesquisa para consultar os outros documentos."
        >
          <Button onClick={() => ask(everyCharge)}>Mostrar todas</Button>
        </EmptyState>
      )}
      {pages > 1 && (
        <nav className="pages" aria-label="Páginas de cobranças">
          <Button disabled={page === 1} onClick={() => turn(page - 1)}>
            Anterior
          </Button>
          {page} de {pages}
          <Button disabled={page === pages} onClick={() => turn(page + 1)}>
            Próxima
          </Button>
        </nav>
      )}
    </section>
  )
}

/**
 * Holds no state of its own. Each field reports just the part it changed, and `ask` merges that
 * into the rest.
 */
const Filters = ({ of: filter, onChange }: { of: ChargeFilter; onChange(change: Partial<ChargeFilter>): void }) => (
  <div className="tools">
    <SearchInput
      label="Buscar boleto ou Pix"
      placeholder="Cliente, venda ou linha digitável"
      value={filter.search}
      onChange={search => onChange({ search })}
    />
    <select
      className="input"
      aria-label="Tipo de cobrança"
      value={filter.kind}
      onChange={event => onChange({ kind: event.target.value as ChargeFilter['kind'] })}
    >
      <Options of={kindChoices} />
    </select>
    <select
      className="input"
      aria-label="Situação da cobrança"
      value={filter.status}
      onChange={event => onChange({ status: event.target.value })}
    >
      <Options of={statusChoices} />
    </select>
  </div>
)

/**
 * A refusal takes the place of the time, even when an earlier round succeeded. `at` is empty until
 * the first round without a refusal, and the general sentence stands in until then.
 */
function consultedText({ consulted: { at, refusal } }: Charges): string {
  if (refusal) return refusal
  return at
    ? `Última consulta ${at}. Atualização automática a cada 30 segundos; a compensação depende do banco.`
    : 'Consulta automática enquanto esta tela estiver aberta.'
}
