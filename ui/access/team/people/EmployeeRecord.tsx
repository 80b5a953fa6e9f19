/*
 * Builds one employee's sheet from two sources: the `employee` row given by the caller and a paged
 * audit request for that person's id. The audit answer serves three places, with its rows in the
 * history table, its total in the pager and its summary in the figures and the last action. Goals
 * and consumption are left to their own components, which receive only a subject or an id. Editing
 * is handed up through onEdit.
 */
import { useState } from 'react'
import { auditActionLabel } from '../../../../common/people/audit-labels'
import { permissionLabels } from '../../../../common/people/roles'
import { Button } from '../../../shell/kit/buttons/Button'
import { Dialog } from '../../../shell/kit/dialogs/Dialog'
import { Head } from '../../../shell/kit/figures/Head'
import { Initials } from '../../../shell/kit/figures/Initials'
import { Line } from '../../../shell/kit/figures/Line'
import { Tag } from '../../../shell/kit/figures/Tag'
import { EmptyState } from '../../../shell/kit/lists/EmptyState'
import { Pagination } from '../../../shell/kit/lists/Pagination'
import { Table } from '../../../shell/kit/lists/Table'
import { Notice } from '../../../shell/kit/notices/Notice'
import { useRequest } from '../../../shell/request'
import { TeamGoalsPanel } from '../goals/TeamGoalsPanel'
import { Consumptions } from './Consumptions'
import { type Employee, roleLabel, shiftText } from './employee'
import { moment } from './moment'
import type { AuditEntry } from './use-team-lists'

/**
 * Goes into both the request and the page count, so the two agree: 31 entries make Math.ceil(3.1)
 * = 4 pages. The consumption list has its own constant and can differ.
 */
const pageSize = 10

/**
 * The paged shape expected from "audit:list". The cast below asserts it without a check at run
 * time, so a change in that answer has to be repeated here by hand.
 */
type Actions = {
  rows: AuditEntry[]
  total: number
  /**
   * The four counts fill the figures at the top. When `last` is empty, the sheet shows the time of
   * the first loaded row instead.
   */
  summary: { actions: number; logins: number; cash: number; protected: number; last: string }
}

/** Everything about one person: access, goals, consumption and each action that their PIN answers for. */
export function EmployeeRecord({ employee, onEdit, onClose }: { employee: Employee; onEdit(): void; onClose(): void }) {
  // Belongs to the audit history alone; Consumptions keeps a page number of its own, so turning
  // one list leaves the other where it was.
  const [page, setPage] = useState(1)
  // The page is part of the request's input, so setPage is all it takes to ask for other rows.
  const history = useRequest('audit:list', { page, pageSize, userId: employee.id })
  // The channel's type also allows a plain array, hence the cast to the paged form that a request
  // with a page expects. While this is undefined, the table gets undefined rows and the pager is
  // not drawn.
  const actions = history.data as Actions | undefined
  // A missing summary must stay distinct from zero: an undefined count draws "000" with the
  // skeleton class, while a real 0 passes through `??` and is shown as 0.
  const summary = actions?.summary
  const role = roleLabel(employee.role)

  // Permission chips follow the order of permissionLabels, not that of the employee's list, and a
  // key without a label gets no chip. "*" is tested first and gives the single chip "Acesso
  // total"; an empty list gives a sentence instead. The goals panel is addressed by username, as
  // "user:" plus the name, whereas the audit and the consumption list go by the numeric id.
  return (
    <Dialog
      title={`Ficha de ${employee.name}`}
      extraWide
      onClose={onClose}
      actions={
        <>
          <Button onClick={onClose}>Fechar</Button>
          <Button look="primary" autoFocus onClick={onEdit}>
            Editar funcionário
          </Button>
        </>
      }
    >
      <header className="team-person">
        <Initials of={employee.name || 'FU'} />
        <Head above={`FUNCIONÁRIO #${employee.id}`} title={employee.name} below={`${role} • @${employee.username}`} />
        {employee.active ? <Tag type="success">Ativo</Tag> : <Tag>Inativo</Tag>}
      </header>
      <div className="figures">
        {(
          [
            ['Ações registradas', summary?.actions],
            ['Entradas no PDV', summary?.logins],
            ['Ações no caixa', summary?.cash],
            ['Autorizações', summary?.protected],
          ] as const
        ).map(([name, count]) => (
          <div key={name}>
            {name}
            <b className={count === undefined ? 'skeleton' : undefined}>{count ?? '000'}</b>
          </div>
        ))}
      </div>
      <TeamGoalsPanel subject={`user:${employee.username}`} />
      <div className="team-halves">
        <section>
          <h3 className="caption quiet">DADOS DE ACESSO</h3>
          <dl className="bill">
            {[
              ['Usuário', `@${employee.username}`],
              ['E-mail', employee.email || 'Não informado'],
              ['Turno', shiftText(employee, ' às ')],
              ['PIN', employee.mustChangeCredentials ? 'Troca obrigatória' : 'Exclusivo e protegido'],
              ['Cadastrado', moment(employee.created_at)],
              ['Última ação', moment(summary?.last || actions?.rows[0]?.created_at)],
            ].map(([name, value]) => (
              <Line key={name} name={name}>
                {value}
              </Line>
            ))}
          </dl>
        </section>
        <section>
          <h3 className="caption quiet">PERMISSÕES</h3>
          <p className="team-chips">
            {employee.permissions.includes('*') ? (
              <Tag>Acesso total</Tag>
            ) : (
              Object.entries(permissionLabels)
                .filter(([key]) => employee.permissions.includes(key))
                .map(([key, label]) => <Tag key={key}>{label}</Tag>)
            )}
            {!employee.permissions.length && 'Nenhuma permissão operacional'}
          </p>
        </section>
      </div>
      <Consumptions employeeId={employee.id} />
      <section>
        <Head above="HISTÓRICO INDIVIDUAL" title="Operações deste funcionário" />
        <Notice of={history} />
        <Table
          columns={[
            { key: 'action', label: 'Ação', like: 'Entrada no sistema', cell: entry => auditActionLabel(entry.action) },
            {
              key: 'at',
              label: 'Data e hora',
              number: true,
              like: '00/00/0000, 00:00',
              cell: entry => moment(entry.created_at),
            },
          ]}
          rows={actions?.rows}
          rowKey={({ id }) => id}
          empty={
            <EmptyState title="Sem movimentações" text="As próximas ações identificadas pelo PIN aparecerão aqui." />
          }
        />
        {actions && (
          <Pagination
            page={page}
            pages={Math.ceil(actions.total / pageSize)}
            total={actions.total}
            pageSize={pageSize}
            loading={history.busy}
            onPage={setPage}
          />
        )}
      </section>
    </Dialog>
  )
}
