/*
 * Draws the team table with its search, role and status filters, pager and row actions. It keeps
 * no state: rows, filters and the busy flag arrive in `lists`, and a change goes back through
 * `filter` or `clear`, which alters the query and leads to a new load. Opening, editing and
 * deleting are handed to the parent by callback, with the whole employee row as the argument.
 */
import { IdCard, Pencil, RefreshCw, Trash2 } from 'lucide-react'
import { Button } from '../../../shell/kit/buttons/Button'
import { IconButton } from '../../../shell/kit/buttons/IconButton'
import { SearchInput } from '../../../shell/kit/fields/SearchInput'
import { Head } from '../../../shell/kit/figures/Head'
import { Initials } from '../../../shell/kit/figures/Initials'
import { Tag } from '../../../shell/kit/figures/Tag'
import { EmptyState } from '../../../shell/kit/lists/EmptyState'
import { Pagination } from '../../../shell/kit/lists/Pagination'
import { type Column, Table } from '../../../shell/kit/lists/Table'
import { isAdministrator } from '../../../shell/layout/access'
import { useShell } from '../../../shell/layout/shell'
import { canBeDeleted, type Employee, roleLabel, shiftText, teamRoles } from './employee'
import type { TeamLists } from './use-team-lists'

export type DirectoryProps = {
  /**
   * The result of useTeamLists, passed in by the parent. Calling the hook here as well would keep
   * a second set of filters and send its own requests.
   */
  lists: TeamLists
  /**
   * Reached in two ways: through the Table's own onOpen and through the card button in the last
   * column.
   */
  onOpen(employee: Employee): void
  onEdit(employee: Employee): void
  /**
   * Only passes the wish on; this component sends no deletion itself.
   */
  onDelete(employee: Employee): void
}

export function Directory({ lists, onOpen, onEdit, onDelete }: DirectoryProps) {
  // `people` is undefined until a load has succeeded. The table then gets undefined rows, which is
  // not the same as an empty list, and the pager is left out.
  const { people, busy, filters, filter } = lists
  // One half of the rule for the delete button, about the signed-in operator. The other half,
  // canBeDeleted, looks at the role in each row.
  const mayDelete = isAdministrator(useShell('operator').operator)
  const columns: Column<Employee>[] = [
    {
      key: 'name',
      label: 'FUNCIONÁRIO',
      like: 'Um nome qualquer',
      // An empty name still gets initials, from "FU", and the bullet before the e-mail appears
      // only together with an e-mail.
      cell: employee => (
        <span className="team-person">
          <Initials of={employee.name || 'FU'} />
          <span className="two">
            {employee.name}
            <small className="quiet">
              @{employee.username}
              {employee.email && ` • ${employee.email}`}
            </small>
          </span>
        </span>
      ),
    },
    {
      key: 'role',
      label: 'FUNÇÃO • ACESSO',
      // The "*" entry is tested before counting, because a list holding just "*" would otherwise
      // read as "1 permissões". Three ordinary keys give "3 permissões".
      cell: ({ role, permissions }) => (
        <span className="two">
          {roleLabel(role)}
          <small className="quiet">{permissions.includes('*') ? 'Completo' : `${permissions.length} permissões`}</small>
        </span>
      ),
    },
    { key: 'shift', label: 'TURNO', cell: employee => shiftText(employee) },
    {
      key: 'active',
      label: 'SITUAÇÃO',
      // A stored 0 is falsy and reads as inactive, in line with the `active !== 0` test in
      // accessOf.
      cell: ({ active }) => (active ? <Tag type="success">Ativo</Tag> : <Tag>Inativo</Tag>),
    },
    {
      key: 'actions',
      label: '',
      number: true,
      // Deleting needs both conditions, so even an administrator gets no bin beside a role that
      // isOwnerAdminRole accepts. Editing and opening are offered on every row.
      cell: employee => (
        <span className="team-actions">
          {mayDelete && canBeDeleted(employee) && (
            <IconButton icon={Trash2} label={`Excluir ${employee.name}`} onClick={() => onDelete(employee)} />
          )}
          <IconButton icon={Pencil} label={`Editar ${employee.name}`} onClick={() => onEdit(employee)} />
          <IconButton icon={IdCard} label={`Abrir ficha de ${employee.name}`} onClick={() => onOpen(employee)} />
        </span>
      ),
    },
  ]
  // The filters are strings, so "0" for inactive people is truthy and counts as a filter; as a
  // number it would be missed. The result decides whether the reset button shows and which of the
  // two empty texts appears.
  const filtered = filters.search || filters.role || filters.active

  // The page count uses the size that also goes into the request: 45 people at 20 a page make
  // Math.ceil(2.25) = 3 pages. onPage names a page, which overrides the return to page 1 inside
  // `filter`; onSize names only a size, so the list starts again at the first page.
  return (
    <section className="team-list team-people">
      <Head
        above="EQUIPE CADASTRADA"
        title="Entre na ficha de qualquer funcionário"
        below="O PIN nunca é exibido. Você pode trocar a função, permissões, status e o PIN de acesso."
      >
        <Button look="ghost" icon={RefreshCw} busy={busy} onClick={lists.reload}>
          Atualizar
        </Button>
      </Head>
      <div className="tools team-tools">
        <SearchInput
          label="Buscar funcionário"
          placeholder="Nome, usuário ou e-mail"
          value={filters.search}
          onChange={search => filter({ search })}
        />
        <select
          className="input"
          aria-label="Função"
          value={filters.role}
          onChange={({ target }) => filter({ role: target.value })}
        >
          <option value="">Todas as funções</option>
          {teamRoles.map(role => (
            <option key={role} value={role}>
              {roleLabel(role)}
            </option>
          ))}
        </select>
        <select
          className="input"
          aria-label="Situação"
          value={filters.active}
          onChange={({ target }) => filter({ active: target.value })}
        >
          <option value="">Ativos e inativos</option>
          <option value="1">Somente ativos</option>
          <option value="0">Somente inativos</option>
        </select>
        {filtered && (
          <Button look="ghost" onClick={lists.clear}>
            Limpar filtros
          </Button>
        )}
      </div>
      <Table
        columns={columns}
        rows={people?.rows}
        rowKey={({ id }) => id}
        onOpen={onOpen}
        empty={
          filtered ? (
            <EmptyState title="Nenhum funcionário encontrado" text="Mude a busca ou limpe os filtros." />
          ) : (
            <EmptyState
              title="Nenhum funcionário cadastrado"
              text="Crie o primeiro funcionário com função, PIN e permissões próprias."
            />
          )
        }
      />
      {people && (
        <Pagination
          page={filters.page}
          pages={Math.ceil(people.total / filters.pageSize)}
          total={people.total}
          pageSize={filters.pageSize}
          loading={busy}
          onPage={page => filter({ page })}
          onSize={pageSize => filter({ pageSize })}
        />
      )}
    </section>
  )
}
