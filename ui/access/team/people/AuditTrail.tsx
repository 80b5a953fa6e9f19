/*
 * Lists the recorded actions of the whole company, with a search, a choice of employee and pages.
 * It keeps no state of its own: rows, filters and the busy flag come from the shared team lists,
 * and each control hands back just the part of the filter it changes. The table then shows
 * whatever rows the lists hold.
 */
import { auditActionLabel } from '../../../../common/people/audit-labels'
import { SearchInput } from '../../../shell/kit/fields/SearchInput'
import { Head } from '../../../shell/kit/figures/Head'
import { EmptyState } from '../../../shell/kit/lists/EmptyState'
import { Pagination } from '../../../shell/kit/lists/Pagination'
import { type Column, Table } from '../../../shell/kit/lists/Table'
import { roleLabel } from './employee'
import { moment } from './moment'
import type { AuditEntry, TeamLists } from './use-team-lists'

const columns: Column<AuditEntry>[] = [
  { key: 'action', label: 'Ação', like: 'Entrada no sistema', cell: ({ action }) => <b>{auditActionLabel(action)}</b> },
  {
    key: 'operator',
    label: 'Funcionário',
    like: 'Um nome • usuario • Função',
    // An entry without an operator is shown as done by the system, without a user name. An empty
    // role label is filtered out so that no separator is left dangling.
    cell: entry =>
      [entry.operator_name || 'Sistema', entry.operator_username || 'sem usuário', roleLabel(entry.operator_role)]
        .filter(Boolean)
        .join(' • '),
  },
  { key: 'at', label: 'Data e hora', number: true, like: '00/00/0000, 00:00', cell: entry => moment(entry.created_at) },
]

/** Who did what, over the whole company. */
export function AuditTrail({ lists }: { lists: TeamLists }) {
  // People and actions may still be absent: the select then offers just its first option, and the
  // pagination is left out. Choosing all employees gives `Number('')`, which is 0; that counts as
  // no filter and is turned back into the blank option. Pages are rounded up, so 41 actions at 20
  // a page make 3.
  const { people, actions, busy, actionsFilters: filters, filterActions: filter } = lists
  // An empty table has two explanations: with a search or an employee set it suggests changing the
  // filter, otherwise it says that nothing has been recorded yet.
  return (
    <section>
      <Head
        above="AUDITORIA POR FUNCIONÁRIO"
        title="Quem fez cada operação"
        below="Filtre por pessoa ou abra a ficha individual acima."
      />
      <div className="tools team-tools">
        <SearchInput
          label="Buscar no histórico"
          placeholder="Ação, pessoa ou detalhe"
          value={filters.search}
          onChange={search => filter({ search })}
        />
        <select
          className="input"
          aria-label="Funcionário"
          value={filters.userId || ''}
          onChange={({ target }) => filter({ userId: Number(target.value) })}
        >
          <option value="">Todos os funcionários</option>
          {people?.rows.map(({ id, name, username }) => (
            <option key={id} value={id}>
              {name} • {username}
            </option>
          ))}
        </select>
      </div>
      <Table
        columns={columns}
        rows={actions?.rows}
        rowKey={({ id }) => id}
        empty={
          filters.search || filters.userId ? (
            <EmptyState title="Nenhuma ação encontrada" text="Mude a busca ou escolha outro funcionário." />
          ) : (
            <EmptyState title="Nenhuma ação registrada" text="As operações autenticadas aparecerão aqui." />
          )
        }
      />
      {actions && (
        <Pagination
          page={filters.page}
          pages={Math.ceil(actions.total / filters.pageSize)}
          total={actions.total}
          pageSize={filters.pageSize}
          loading={busy}
          onPage={page => filter({ page })}
          onSize={pageSize => filter({ pageSize })}
        />
      )}
    </section>
  )
}
