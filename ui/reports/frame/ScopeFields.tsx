import { useShallow } from 'zustand/react/shallow'
import { operatorShift, workShiftPresets } from '../../access/shifts/work-shift-table'
import { Button } from '../../shell/kit/buttons/Button'
import { Check } from '../../shell/kit/choices/Check'
import { useShell } from '../../shell/layout/shell'
import { type OperatorOption, setReports, useReports } from '../store'
import { ReportMultiSelect } from './MultiSelect'
import { useFollow } from './use-follow'

const hintOf = (operator: OperatorOption) => (operator.cloud ? 'Sincronizado no Cloud' : operatorShift(operator).label)

/** Whom the figures are about: people, shifts and registers. */
export function ScopeFields() {
  const { operatorNames, workShifts, cashDevices, operatorOptions, cashOptions } = useReports(
    useShallow(({ operatorNames, workShifts, cashDevices, operatorOptions, cashOptions }) => ({
      operatorNames,
      workShifts,
      cashDevices,
      operatorOptions,
      cashOptions,
    })),
  )
  return (
    <>
      <ReportMultiSelect
        label="Funcionários"
        allLabel="Todos os funcionários"
        options={operatorOptions.map(operator => ({
          value: operator.value || operator.name || operator.id,
          label: operator.name,
          hint: hintOf(operator),
        }))}
        values={operatorNames}
        onChange={operatorNames => setReports({ operatorNames })}
      />
      <ReportMultiSelect
        label="Turnos"
        allLabel="Todos os turnos"
        options={workShiftPresets.map(({ code, label, start, end }) => ({
          value: code,
          label,
          hint: `${start}–${end}`,
        }))}
        values={workShifts}
        onChange={workShifts => setReports({ workShifts })}
      />
      <ReportMultiSelect
        label="Caixas / computadores"
        allLabel="Todos os caixas"
        options={cashOptions}
        values={cashDevices}
        onChange={cashDevices => setReports({ cashDevices })}
      />
      {operatorNames.length + workShifts.length + cashDevices.length > 0 && (
        <Button look="ghost" onClick={() => setReports({ operatorNames: [], workShifts: [], cashDevices: [] })}>
          Limpar
        </Button>
      )}
    </>
  )
}

/** What is taken off the profit. */
export function CostFields() {
  const { includeExpenses, includeWaste } = useReports(
    useShallow(({ includeExpenses, includeWaste }) => ({ includeExpenses, includeWaste })),
  )
  const follow = useFollow()
  const { menu } = useShell('menu')
  return (
    <fieldset className="report-costs" aria-label="Composição do resultado">
      <Check checked={includeExpenses} onChange={includeExpenses => setReports({ includeExpenses })}>
        <span className="two">
          Incluir despesas
          <small className="quiet">Fixas, variáveis, únicas e mensais.</small>
        </span>
      </Check>
      <Check checked={includeWaste} onChange={includeWaste => setReports({ includeWaste })}>
        <span className="two">
          Incluir desperdícios
          <small className="quiet">Perdas e avarias lançadas no PDV.</small>
        </span>
      </Check>
      {menu.some(({ route }) => route === '/custos') && (
        <Button look="ghost" onClick={() => follow('/custos')}>
          Gerenciar lançamentos
        </Button>
      )}
    </fieldset>
  )
}
