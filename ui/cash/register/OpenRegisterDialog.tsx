/*
 * Opens a register with the change in the drawer and a work shift. The shift lives in state, where
 * ShiftChoice may replace the suggested one, while the amount is read from the form on submitting.
 * The answer of cash:open goes straight to onOpened; a refusal, or a register that could not be
 * read, shows under the amount.
 */
import { useEffect, useState } from 'react'
import type { OperatorView } from '../../../common/people/operator'
import { currentWorkShift, operatorShift } from '../../access/shifts/work-shift-table'
import { Check } from '../../shell/kit/choices/Check'
import { Field } from '../../shell/kit/fields/Field'
import { Head } from '../../shell/kit/figures/Head'
import { useAction } from '../../shell/request'
import { CashForm496 } from '../form/CashForm496'
import { MoneyField } from '../form/MoneyField'
import { ShiftChoice } from '../form/ShiftChoice'
import type { CashStatusView } from '../session/status'
import { Refusal, type StatusReading } from './Refusal'

/** The start of a turn: the change in the drawer, and the shift that the hour suggests unless another is chosen. */
export function OpenRegisterDialog({
  operator,
  known,
  reading,
  onOpened,
  onClose,
}: {
  operator: OperatorView
  /** That no session is open here. */
  known: boolean
  reading: StatusReading
  /**
   * Gets the status that cash:open answers with.
   */
  onOpened(status: CashStatusView): void
  onClose(): void
}) {
  // The operator's own shift. It is not shown; its code and hours serve the effect below as plain
  // values that can be compared from one render to the next.
  const usual = operatorShift(operator)
  // The suggestion is worked out on the first render only. After that a shift picked by hand
  // stays, until the effect below sets a new one.
  const [shift, setShift] = useState(() => currentWorkShift(operator))
  // Ticking saves nothing by itself; the wish travels with the opening.
  const [saveAsDefault, setSaveAsDefault] = useState(false)
  const open = useAction('cash:open', onOpened)

  // Somebody else, or other hours: the suggestion follows.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the record is new after every refresh, its content is not.
  useEffect(() => setShift(currentWorkShift(operator)), [operator.id, usual.code, usual.start, usual.end])

  return (
    <CashForm496
      title="Abrir meu caixa"
      busy={open.busy}
      known={known}
      onClose={onClose}
      submit={{
        busy: open.busy ? 'Salvando...' : !known && 'Lendo o caixa...',
        children: 'Abrir caixa agora',
        shortcut: 'Enter',
      }}
      onSubmit={values => {
        // The shift goes out as three separate values, so the hours are sent as they stand in
        // state and not looked up again from the code. With || an empty name falls through to the
        // username and then to a general word.
        open({
          operatorName: operator.name || operator.username || 'Operador',
          openingAmount: Number(values.get('amount')),
          workShift: shift.code,
          shiftStart: shift.start,
          shiftEnd: shift.end,
          saveAsDefault,
        })
      }}
      entry={
        <>
          <Head
            above={`INÍCIO DO TURNO • ${shift.label.toLocaleUpperCase('pt-BR')}`}
            title="Informe o fundo de troco"
            below="Abertura e fechamento são salvos neste computador, mesmo sem internet. A sincronização continua em segundo plano."
          />
          <Field label="Fundo de troco inicial">
            <MoneyField
              name="amount"
              large
              autoFocus
              defaultValue={0}
              missing="Informe o fundo de troco. Sem troco na gaveta, digite 0."
            />
          </Field>
          <Refusal error={open.error} of={reading} />
        </>
      }
    >
      <Head
        above={`TURNO DE ${(operator.name || 'operador').toLocaleUpperCase('pt-BR')}`}
        title={`${shift.label} • ${shift.start} às ${shift.end}`}
        below="Sugerido automaticamente pelo horário atual"
      />
      <ShiftChoice shift={shift} onChange={setShift} startLabel="Início do turno" endLabel="Fim do turno" />
      <Check long checked={saveAsDefault} onChange={setSaveAsDefault}>
        <span className="two">
          Salvar como meu horário padrão
          <small className="quiet">O operador ou administrador altera somente o próprio turno.</small>
        </span>
      </Check>
    </CashForm496>
  )
}
