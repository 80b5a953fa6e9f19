/*
 * Reports the money put into and taken out of the drawers in a period. One query reads all
 * movements and already fills in defaults for empty fields, so the filters and labels after it
 * need not deal with blanks. The headline figures are computed from the complete result; only the
 * rows are cut to a maximum, and shownOf adds a note when that happens.
 */
import { costPurposeLabels } from '../../../../common/finance/drawer-movement'
import type { ReportScope } from '../../../../common/reports/request'
import type { ReportResult } from '../../../../common/reports/result'
import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'
import { sessionScope, withoutLists } from '../../reading/scope'
import { shiftLabel } from '../../shift-texts'
import { money, shownOf, sumOf } from '../figures'

const mostMovements = 1000

/**
 * A method missing here still counts in the totals and is labelled "Outro" in its row.
 */
const methodLabels: Readonly<Record<string, string>> = {
  cash: 'Dinheiro',
  pix: 'Pix',
  debit: 'Cartão de débito',
  credit: 'Cartão de crédito',
}

/**
 * Lists fewer fields than the query selects. The others, such as note and cash_label, travel to
 * the rows through the rest spread below.
 */
type Movement = {
  id: number
  cash_session_id: number
  type: string
  amount: number
  payment_method: string
  purpose_code: string
  work_shift: string
  created_at: string
}

/** What was put into the drawers and taken out of them, by whom and for what. */
export function cashMovementsReport(scope: ReportScope): ReportResult {
  const { where, values } = sessionScope(withoutLists(scope))
  // NULLIF turns '' into NULL so that COALESCE moves on to the next choice: an empty employee and
  // a supplier "Silva" give "Silva" as linked_to. A drawer with register code 3 and device
  // "Balcão" is labelled "Caixa 3 • Balcão"; without a code its id takes that place. There is no
  // LIMIT, because the totals need every row.
  const movements = statement<Movement>(
    state.db,
    `SELECT m.id, m.cash_session_id, m.type, m.amount, COALESCE(NULLIF(m.payment_method, ''), 'cash') AS payment_method,
       COALESCE(NULLIF(m.purpose_code, ''), 'other') AS purpose_code,
       COALESCE(NULLIF(m.employee_name, ''), NULLIF(m.supplier_name, ''), NULLIF(m.counterparty_name, ''),
         'Não informado') AS linked_to,
       m.counterparty_type, m.counterparty_id, COALESCE(m.authorized_by_name, '') AS authorized_by,
       COALESCE(m.note, '') AS note, COALESCE(m.created_by_name, '') AS created_by, m.created_at,
       COALESCE(NULLIF(cs.operator_name, ''), 'Operador') AS operator,
       COALESCE(NULLIF(cs.work_shift, ''), 'morning') AS work_shift,
       'Caixa ' || COALESCE(NULLIF(cs.register_code, ''), cs.id) ||
         IIF(COALESCE(cs.device_name, '') = '', '', ' • ' || cs.device_name) AS cash_label
     FROM cash_movements m JOIN cash_sessions cs ON cs.id = m.cash_session_id
     WHERE m.created_at >= @from AND m.created_at < @until AND ${where} ORDER BY m.id DESC`,
  ).all(values)
  const supplies = movements.filter(({ type }) => type === 'supply')
  // Whatever is not a supply counts as taken out. The movement_type of the rows follows the same
  // rule, and the two have to stay alike.
  const taken = movements.filter(({ type }) => type !== 'supply')
  // Movements stored without a method arrive here as cash, so they are part of the cash figure.
  const takenBy = (method: string) => taken.filter(({ payment_method }) => payment_method === method)
  // Looks through all movements, whatever their direction. The figures by purpose therefore
  // overlap those by method and must not be added to them.
  const movedFor = (purpose: string) => movements.filter(({ purpose_code }) => purpose_code === purpose)
  // With 1,234 movements the list holds 1,000, while the count and the sums still cover all 1,234,
  // as the note then says.
  return {
    summary: [
      { label: 'Movimentações', value: movements.length },
      money('Suprimentos', sumOf(supplies, 'amount')),
      money('Sangrias / saídas', sumOf(taken, 'amount')),
      money('Saídas em dinheiro', sumOf(takenBy('cash'), 'amount')),
      money('Saídas por Pix', sumOf(takenBy('pix'), 'amount')),
      money('Pagamentos a funcionários', sumOf(movedFor('employee_payment'), 'amount')),
      money('Pagamentos a fornecedores', sumOf(movedFor('supplier_payment'), 'amount')),
    ],
    columns: [
      { key: 'created_at', label: 'Data / hora', type: 'date' },
      { key: 'counterparty_id', label: 'Código do cadastro' },
      { key: 'authorized_by', label: 'Autorizado por' },
      { key: 'cash_label', label: 'Caixa / computador' },
      { key: 'operator', label: 'Operador do caixa' },
      { key: 'work_shift_label', label: 'Turno' },
      { key: 'movement_type', label: 'Movimento' },
      { key: 'payment_method_label', label: 'De onde saiu / entrou' },
      { key: 'purpose_label', label: 'Finalidade' },
      { key: 'linked_to', label: 'Destino / favorecido' },
      { key: 'note', label: 'O que foi gasto / detalhes' },
      { key: 'created_by', label: 'Registrado por' },
      { key: 'amount', label: 'Valor', type: 'money' },
    ],
    rows: movements.slice(0, mostMovements).map(({ type, payment_method, purpose_code, ...movement }) => ({
      ...movement,
      work_shift_label: shiftLabel(movement.work_shift),
      movement_type: type === 'supply' ? 'Suprimento' : 'Sangria / saída',
      payment_method_label: methodLabels[payment_method] ?? 'Outro',
      purpose_label: costPurposeLabels[purpose_code] ?? 'Outro',
    })),
    selectedFilters: shownOf(mostMovements, movements.length, 'movimentações'),
  }
}
