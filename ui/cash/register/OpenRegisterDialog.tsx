import { useState } from 'react'
import type { OperatorView } from '../../../common/people/operator'
import { operatorShift } from '../../access/shifts/work-shift-table'
import { Field } from '../../shell/kit/fields/Field'
import { Head } from '../../shell/kit/figures/Head'
import { Notice } from '../../shell/kit/notices/Notice'
import { notify } from '../../shell/kit/notices/notify'
import { useAction } from '../../shell/request'
import { CashForm496 } from '../form/CashForm496'
import { MoneyField } from '../form/MoneyField'
import { ShiftChoice } from '../form/ShiftChoice'

/** Opens the operator's session from the cash screen, in their own shift unless they choose another. */
export function OpenRegisterDialog({
  operator,
  onDone,
  onClose,
}: {
  operator: OperatorView
  onDone(): void
  onClose(): void
}) {
  const [shift, setShift] = useState(() => operatorShift(operator))
  const open = useAction('cash:open', () => {
    notify(`Caixa de ${operator.name} aberto`)
    onDone()
  })
  return (
    <CashForm496
      title="Abrir meu caixa"
      busy={open.busy}
      onClose={onClose}
      submit={{ busy: open.busy && 'Salvando...', children: 'Confirmar', shortcut: 'Enter' }}
      onSubmit={values =>
        open({
          operatorName: operator.name,
          openingAmount: Number(values.get('amount')) || 0,
          workShift: shift.code,
          shiftStart: shift.start,
          shiftEnd: shift.end,
        })
      }
      entry={
        <>
          <Field label="Fundo de troco inicial">
            <MoneyField name="amount" large autoFocus />
          </Field>
          <Notice of={open} />
        </>
      }
    >
      <Head above={`TURNO DE ${operator.name.toLocaleUpperCase('pt-BR')}`} title="Escolha o período desta abertura" />
      <ShiftChoice shift={shift} onChange={setShift} startLabel="Início do turno" endLabel="Fim do turno" />
    </CashForm496>
  )
}
