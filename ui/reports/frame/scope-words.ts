import { textOf } from '../../../common/fields'
import { reachWords } from '../../../common/reports/reach'
import { countsCompany } from '../../../common/reports/types'
import { workShiftPresets } from '../../access/shifts/work-shift-table'
import type { ReportsState } from '../store'

type Asked = Pick<
  ReportsState,
  | 'operatorNames'
  | 'workShifts'
  | 'cashDevices'
  | 'operatorOptions'
  | 'cashOptions'
  | 'includeExpenses'
  | 'includeWaste'
>

/** One is named, several are counted. */
const oneOf = (values: readonly string[], many: string, nameOf: (value: string) => unknown): string =>
  values.length > 1 ? `${values.length} ${many}` : textOf(nameOf(values[0]!)) || values[0]!

/** How far the answer reaches, or will. */
export function reachOf(type: string, { overview, result, open }: ReportsState): string {
  if (type === 'general_complete') return overview?.dataScopeLabel ?? ''
  const told = open?.type === type && result?.dataScopeLabel
  return told || overview?.reportReach[countsCompany(type) ? 'company' : 'own'] || ''
}

/** As it ends a question: "em toda a loja", "neste caixa", "só Rita e Tarde". */
export function scopeWords(asked: Asked, reach: string): string {
  const { operatorNames, workShifts, cashDevices, operatorOptions, cashOptions } = asked
  const chosen = [
    operatorNames.length &&
      oneOf(operatorNames, 'funcionários', name => operatorOptions.find(({ value }) => value === name)?.name),
    workShifts.length &&
      oneOf(workShifts, 'turnos', code => workShiftPresets.find(shift => shift.code === code)?.label),
    cashDevices.length &&
      oneOf(cashDevices, 'caixas', device => cashOptions.find(({ value }) => value === device)?.label),
  ].filter(Boolean)
  return chosen.length ? `só ${new Intl.ListFormat('pt-BR').format(chosen as string[])}` : reachWords(reach)
}

/** What is left out of the result; empty while all of it counts. */
export function costWords({ includeExpenses, includeWaste }: Asked): string {
  const without = [!includeExpenses && 'despesas', !includeWaste && 'desperdícios'].filter(Boolean)
  return without.length ? `sem ${without.join(' e ')}` : ''
}
