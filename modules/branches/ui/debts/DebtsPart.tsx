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
import { Pagination } from '../../../../ui/shell/kit/lists/Pagination'
import { RequestFailed } from '../../../../ui/shell/kit/lists/RequestFailed'
import { type Column, Table } from '../../../../ui/shell/kit/lists/Table'
import { useListKeys } from '../../../../ui/shell/kit/lists/use-list-keys'
import { usePagedList } from '../../../../ui/shell/use-paged-list'
import { formatDateTimeShort, formatIsoDate } from '../../../../ui/shell/words/dates'
import { useSearchFocus } from '../../../../ui/shell/words/use-search-focus'
import type { OpenDebt } from '../../main/debts/debts'
import { PartsMenu } from '../frame/Parts'
import { type Branches, useNews } from '../frame/use-branches'

const kinds = { payable: 'A pagar', receivable: 'A receber' }
const everything = { search: '', kind: 'all', overdue: false, from: '', to: '', page: 1, pageSize: 40 }

const openDebts = async (query: typeof everything & { tenantId: string }) => ({
  ...(await rendererApi.invoke('branches:finance', query)),
  tenantId: query.tenantId,
})

const columns: Column<OpenDebt>[] = [
  {
    key: 'person',
    label: 'Cliente / pessoa',
    like: 'Alguém com o seu nome',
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
  const { found: overview, own, linked, source } = screen
  const list = usePagedList({ ...everything, tenantId: source }, openDebts, { typingPauseMs: 220 })
  const { query, ask, pages, loading } = list
  useNews(screen, list.load)
  // Figures of one company never stand under another one's name.
  const data = list.found?.tenantId === query.tenantId ? list.found : undefined
  const search = useRef<HTMLInputElement>(null)
  const corner = useRef<HTMLButtonElement>(null)
  useListKeys({ search, next: corner, turn: { page: query.page, pages, go: page => ask({ page }) } })
  useSearchFocus([data], search)
  const companies = [
    [own, `${overview?.companyName} (empresa atual)`] as const,
    ...linked.map(({ otherId, otherName, b, label_b }) => [otherId, otherId === b ? label_b : otherName] as const),
  ]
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
        <footer className="foot">
          <dl>
            <div>
              <dt>lançamento(s)</dt>
              <dd>{data?.total ?? '—'}</dd>
            </div>
            <div data-extra>
              <dt>Base local</dt>
              <dd>{data ? formatDateTimeShort(data.lastSync, 'Sem sincronização registrada') : '—'}</dd>
            </div>
          </dl>
          <Pagination
            page={query.page}
            pages={pages}
            total={data?.total ?? 0}
            pageSize={query.pageSize}
            loading={loading && !data}
            onPage={page => ask({ page })}
          />
        </footer>
      </div>
      <section className="aside branch-debts-of" aria-label="Dívidas e contas da loja">
        <Head title="Dívidas e contas da loja" below="Somente consulta. Os valores permanecem na empresa de origem." />
        <dl className="bill">
          <Sum name="A receber" of={data?.summary.receivable} />
          <Sum name="Fiados / carnês (incluídos)" of={data?.summary.credit} />
          <Sum name="A pagar" of={data?.summary.payable} />
        </dl>
        <ChoiceField
          label="Empresa"
          value={query.tenantId}
          choices={companies}
          onChange={tenantId => ask({ tenantId })}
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
          onChange={kind => ask({ kind })}
        />
        <div className="branch-days">
          <Field label="Vencimento a partir de">
            <DateInput className="input" value={query.from} onDate={from => ask({ from })} />
          </Field>
          <Field label="Vencimento até">
            <DateInput className="input" value={query.to} onDate={to => ask({ to })} />
          </Field>
        </div>
        <Check checked={query.overdue} onChange={overdue => ask({ overdue })}>
          Somente vencidos
        </Check>
      </section>
      <NextStep ref={corner} shortcut="Ctrl+Enter" busy={loading && 'Consultando…'} onClick={list.load}>
        Atualizar
      </NextStep>
    </>
  )
}

const Sum = ({ name, of: amount }: { name: string; of: number | undefined }) => (
  <div>
    <dt>{name}</dt>
    <dd>
      <b>{amount === undefined ? '—' : moneyText(amount)}</b>
    </dd>
  </div>
)
