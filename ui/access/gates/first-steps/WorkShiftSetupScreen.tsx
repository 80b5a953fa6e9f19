import { useState } from 'react'
import { ClockInput } from '../../../shell/kit/fields/ClockInput'
import { Field } from '../../../shell/kit/fields/Field'
import { leadToNextField, nextField } from '../../../shell/kit/fields/next-field'
import { Head } from '../../../shell/kit/figures/Head'
import { useAction } from '../../../shell/request'
import { applyWorkShiftSchedule } from '../../shifts/work-shift-table'
import { OnboardingStep, type StepProps } from './OnboardingStep'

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
      {/* Sent at once, the others would begin and end as nobody has said. */}
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys belong to the fields inside. */}
      <div className="shifts" onKeyDown={event => nextField(event.target as Element) && leadToNextField(event)}>
        {shifts.map(row => {
          const clock = (edge: 'start' | 'end', label: string) => (
            <Field label={label}>
              <ClockInput
                aria-label={`${label} do turno ${row.label}`}
                value={row[edge]}
                onChange={time =>
                  setShifts(before => before.map(one => (one.code === row.code ? { ...one, [edge]: time } : one)))
                }
              />
            </Field>
          )
          return (
            <section key={row.code} className="shift">
              <Head above="TURNO" title={row.label} below={row.help} />
              {clock('start', 'Início')}
              <span className="quiet">até</span>
              {clock('end', 'Fim')}
            </section>
          )
        })}
      </div>
    </OnboardingStep>
  )
}
