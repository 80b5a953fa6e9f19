/*
 * Lists the people who work in the shop, filtered by whether they are active, with role and shift
 * turned into readable labels. The choice in the request picks a fixed condition and its label
 * together, so the filter shown always fits the rows read. It describes the present, which is why
 * hours are refused and the period isn't used.
 */
import type { ReportResult } from '../../../../common/reports/result'
import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'
import { shiftLabel } from '../../shift-texts'
import { roleLabel } from '../people/role-label'
import { answerOf, type Question } from './question'

/**
 * These conditions go into the SQL as they stand, so they must remain constants and never take in
 * text from a request.
 */
const chosen: { [active: string]: { label: string; where: string } } = {
  active: { label: 'Ativos', where: 'active = 1' },
  inactive: { label: 'Inativos', where: 'active <> 1' },
}
const everybody = { label: 'Todos', where: 'TRUE' }

type Employee = {
  id: number
  name: string
  username: string
  role: string
  work_shift: string
  shift_start: string
  shift_end: string
  active: number
}

/** Who works here, as the records are now. */
export function employeesAsked({ hours, request }: Question): ReportResult {
  if (hours) throw new Error('O cadastro de funcionários mostra a situação atual, sem horário.')
  // An unknown or missing choice means everybody; only own keys count, so an inherited name such
  // as "constructor" picks nothing.
  const { label, where } = (Object.hasOwn(chosen, String(request.active)) && chosen[request.active!]) || everybody
  // pdv_fold isn't part of SQLite: the connection has to provide it before this runs.
  const employees = statement<Employee>(
    state.db,
    `SELECT id, name, username, role, work_shift, shift_start, shift_end, active
     FROM users WHERE ${where} ORDER BY pdv_fold(name), id`,
  ).all()
  // The raw flag is left out of the rows and appears only as its label. Without a shift on record
  // the morning one is shown.
  return answerOf({
    columns: [
      { key: 'name', label: 'Funcionário' },
      { key: 'username', label: 'Usuário' },
      { key: 'role_label', label: 'Função' },
      { key: 'situation', label: 'Situação atual' },
      { key: 'work_shift_label', label: 'Turno' },
      { key: 'shift_start', label: 'Entrada' },
      { key: 'shift_end', label: 'Saída' },
    ],
    rows: employees.map(({ active, ...employee }) => ({
      ...employee,
      role_label: roleLabel(employee.role),
      work_shift_label: shiftLabel(employee.work_shift || 'morning'),
      situation: active === 1 ? 'Ativo' : 'Inativo',
    })),
    selectedFilters: [{ label: 'Cadastro atual', value: label }],
  })
}
