/*
 * Lists the open debts of one company at a time and lets nobody change them. The question, with
 * its filters, page and company, lives in the paged list; the side panel and the search box change
 * it through `ask`, and the table, the sums and the foot are drawn from the answer. Each answer
 * carries the company it was asked for, and it is shown only while that is still the chosen one.
 */
import { useRef } from 'react'
import { rendererApi } from '../../../../ui/shell/client'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { Check } from '../../../../ui/shell/kit/choices/Check'
import { ChoiceField } from '../../../../ui/shell/kit/fields/ChoiceField'
import { DateInput } from '../../../../ui/shell/kit/fields/DateInput'
import { Field } from '../../../../ui/shell/kit/fields/Field'
import { moneyText } from '../../../../ui/shell/kit/fields/money-text'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { EmptyState } from '../../../../ui/shell/kit/lists/EmptyState'
import { ListSearch } from '../../../../ui/shell/kit/lists/ListSearch'
import { RequestFailed } from '../../../../ui/shell/kit/lists/RequestFailed'
import { type Column, Table } from '../../../../ui/shell/kit/lists/Table'
import { useListKeys } from '../../../../ui/shell/kit/lists/use-list-keys'
import { usePagedList } from '../../../../ui/shell/use-paged-list'
import { formatDateTimeShort, formatIsoDate } from '../../../../ui/shell/words/dates'
import { useSearchFocus } from '../../../../ui/shell/words/use-search-focus'
import type { OpenDebt, OpenDebts } from '../../main/debts/debts'
import { ListFoot } from '../frame/ListFoot'
import { PartsMenu } from '../frame/Parts'
import { type Branches, useNews } from '../frame/use-branches'

/**
 * Credits have no name here, because their rows show the description alone.
 */
const kinds = { payable: 'A pagar', receivable: 'A receber' }
/**
 * The question before anybody filters: empty text and dates set no limit, and 'all' takes in every
 * kind of debt.
 */
const everything = { search: '', kind: 'all', overdue: false, from: '', to: '', page: 1, pageSize: 40 }

/**
 * The company is part of the question, so choosing another one asks anew like any other filter.
 */
type Question = typeof everything & { tenantId: string }

/**
 * Puts the company asked for on the answer. It comes after the spread, so it is the value that
 * `DebtsPart` compares, whatever the answer itself contains.
 */
const openDebts = async (query: Question) => ({
  ...(await rendererApi.invoke('branches:finance', query)),
  tenantId: query.tenantId,
})

const columns: Column<OpenDebt>[] = [
  {
    key: 'person',
    label: 'Cliente / pessoa',
    like: 'Alguém com o seu nome',
    // Asking for 'credit' first also leaves only the two kinds that `kinds` can name.
    cell: ({ person, description, kind }) => (
      <span className="two">
        <span>{person || 'Não informado'}</span>
        <small className="quiet">{kind === 'credit' ? description : `${kinds[kind]} • ${description}`}</small>
      </span>
    ),
  },
  {
    key: 'due',
    label: 'Vencimento',
    number: true,
    // Whether a debt is overdue comes with the row and is not worked out from the date here.
    cell: ({ dueDate, overdue }) => (
      <span className="two">
        {formatIsoDate(dueDate)}
        {overdue && <small className="loss">Vencido</small>}
      </span>
    ),
  },
  {
    key: 'balance',
    label: 'Saldo em aberto',
    number: true,
    // The original amount appears only once it differs from the balance: a debt of 100 with 40
    // still open shows both, an untouched one shows 100 once.
    cell: ({ balance, original }) => (
      <span className="two">
        <b>{moneyText(balance)}</b>
        {original !== balance && <small className="quiet">Original: {moneyText(original)}</small>}
      </span>
    ),
  },
]

/** What a company still owes and is owed, only to be read. */
export function DebtsPart({ screen }: { screen: Branches }) {
  // `screen.source` only gives the first company. After that the choice is kept in the query, and
  // the select in the side panel changes it there.
  const list = usePagedList({ ...everything, tenantId: screen.source }, openDebts, { typingPauseMs: 220 })
  // `loading` alone does not empty the table: as long as the rows belong to the chosen company
  // they stay, marked as busy.
  const { query, ask, pages, loading } = list
  useNews(screen, list.load)
  // Figures of one company never stand under another one's name.
  const data = list.found?.tenantId === query.tenantId ? list.found : undefined
  const search = useRef<HTMLInputElement>(null)
  const corner = useRef<HTMLButtonElement>(null)
  // Turning a page by key changes `page` in the same query that the filters use, within the
  // `pages` the list reports.
  useListKeys({ search, next: corner, turn: { page: query.page, pages, go: page => ask({ page }) } })
  useSearchFocus([data], search)
  // A failed request takes the place of the table only when there is nothing to show for this
  // company. If a refresh fails, the earlier rows stay where they are.
  return (
    <>
      <div className="work listing">
        <header className="tools">
          <ListSearch
            field={search}
            label="Pesquisar cliente ou descrição"
            placeholder="Digite para pesquisar…"
            value={query.search}
            answered={!loading}
            onChange={text => ask({ search: text })}
          />
          <PartsMenu screen={screen} />
        </header>
        {!data && list.error ? (
          <RequestFailed error={list.error} onRetry={list.load} />
        ) : (
          <div className="rows fixed branch-debts" aria-busy={loading || undefined}>
            <Table
              columns={columns}
              rows={data?.rows}
              rowKey={({ id }) => id}
              empty={<EmptyState title="Nenhum saldo em aberto para esses filtros." text="" />}
            />
          </div>
        )}
        <ListFoot
          list={list}
          name="lançamento(s)"
          total={data?.total}
          more={['Base local', data ? formatDateTimeShort(data.lastSync, 'Sem sincronização registrada') : '—']}
          loading={loading && !data}
        />
      </div>
      <Choices screen={screen} query={query} summary={data?.summary} onAsk={ask} />
      <NextStep ref={corner} shortcut="Ctrl+Enter" busy={loading && 'Consultando…'} onClick={list.load}>
        Atualizar
      </NextStep>
    </>
  )
}

/** Whose debts are listed and which of them; above, what they come to. */
function Choices({
  screen: { found, own, linked },
  query,
  summary,
  onAsk,
}: {
  screen: Branches
  query: Question
  /**
   * Undefined until the chosen company has answered, so the sums show dashes and not the figures
   * of the company before.
   */
  summary: OpenDebts['summary'] | undefined
  /**
   * Takes only the fields that change; each control below hands in its own one and leaves the
   * others as they are.
   */
  onAsk(change: Partial<Question>): void
}) {
  // Pairs of id and label, with the current company first. A link has two sides: when the other
  // company is side `b` its `label_b` is shown, otherwise `otherName`.
  const companies = [
    [own, `${found?.companyName} (empresa atual)`] as const,
    ...linked.map(({ otherId, otherName, b, label_b }) => [otherId, otherId === b ? label_b : otherName] as const),
  ]
  // The sums come from the answer's summary and are not added up from the rows, which are only one
  // page of up to 40. Credits are already contained in the receivable sum, as their label says, so
  // the three must not be added together.
  return (
    <section className="aside branch-debts-of" aria-label="Dívidas e contas da loja">
      <Head title="Dívidas e contas da loja" below="Somente consulta. Os valores permanecem na empresa de origem." />
      <dl className="bill">
        <Sum name="A receber" of={summary?.receivable} />
        <Sum name="Fiados / carnês (incluídos)" of={summary?.credit} />
        <Sum name="A pagar" of={summary?.payable} />
      </dl>
      <ChoiceField
        label="Empresa"
        value={query.tenantId}
        choices={companies}
        onChange={tenantId => onAsk({ tenantId })}
      />
      <ChoiceField
        label="Consultar"
        value={query.kind}
        choices={[
          ['all', 'Todos os saldos em aberto'],
          ['credit', 'Fiados e carnês'],
          ['receivable', 'Outras contas a receber'],
          ['payable', 'Contas a pagar'],
        ]}
        onChange={kind => onAsk({ kind })}
      />
      <div className="branch-days">
        <Field label="Vencimento a partir de">
          <DateInput className="input" value={query.from} onDate={from => onAsk({ from })} />
        </Field>
        <Field label="Vencimento até">
          <DateInput className="input" value={query.to} onDate={to => onAsk({ to })} />
        </Field>
      </div>
      <Check checked={query.overdue} onChange={overdue => onAsk({ overdue })}>
        Somente vencidos
      </Check>
    </section>
  )
}

/**
 * Only a missing amount becomes a dash. A sum of 0 is a real answer and is written as money, which
 * a plain truth test would lose.
 */
const Sum = ({ name, of: amount }: { name: string; of: number | undefined }) => (
  <div>
    <dt>{name}</dt>
    <dd>
      <b>{amount === undefined ? '—' : moneyText(amount)}</b>
    </dd>
  </div>
)
