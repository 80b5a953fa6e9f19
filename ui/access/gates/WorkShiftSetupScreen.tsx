import { useState } from 'react'
import { Head } from '../../shell/kit/figures/Head'
import { useAction } from '../../shell/request'
import { OnboardingStep, type StepProps } from './OnboardingStep'
import { applyWorkShiftSchedule } from './work-shift-table'

/** The owner confirms when the shop's four shifts begin and end. */
export function WorkShiftSetupScreen({ operator, onDone, onAccountLogout }: StepProps) {
  const [shifts, setShifts] = useState(() => applyWorkShiftSchedule(operator.workShifts).map(row => ({ ...row })))
  const save = useAction('work-shifts:save', saved => {
    applyWorkShiftSchedule(saved.workShifts?.length ? saved.workShifts : shifts)
    onDone(saved)
  })

  return (
    <OnboardingStep
      above="PRIMEIRO ACESSO DO ADMINISTRADOR"
      title="Confirme os horários dos turnos"
      text="Estes horários serão usados nas novas aberturas, no fechamento e nos relatórios de cada funcionário. Você poderá alterá-los depois."
      footer="Somente proprietário ou administrador altera a grade geral."
      busy={save.busy && 'Salvando turnos...'}
      error={save.error}
      submit="Salvar horários e entrar no PDV"
      onSubmit={() => save({ shifts })}
      onAccountLogout={onAccountLogout}
    >
      <div className="shifts">
        {shifts.map((row, at) => {
          const time = (edge: 'start' | 'end', label: string) => (
            <label className="field">
              {label}
              <input
                className="input"
                type="time"
                required
                aria-label={`${label} do turno ${row.label}`}
                autoFocus={at === 0 && edge === 'start'}
                value={row[edge]}
                onChange={({ target }) =>
                  setShifts(before =>
                    before.map(one => (one.code === row.code ? { ...one, [edge]: target.value } : one)),
                  )
                }
              />
            </label>
          )
          return (
            <section key={row.code} className="shift">
              <Head above="TURNO" title={row.label} below={row.help} />
              {time('start', 'Início')}
              <span className="quiet">até</span>
              {time('end', 'Fim')}
            </section>
          )
        })}
      </div>
    </OnboardingStep>
  )
}
