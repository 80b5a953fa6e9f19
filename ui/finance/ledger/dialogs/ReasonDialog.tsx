import { textOf } from '../../../../common/fields'
import { Field } from '../../../shell/kit/fields/Field'
import { MarkedLines } from '../chosen/MarkedLines'
import { ChangeDialog, type ChangeProps } from './ChangeDialog'

const words = {
  cancel: {
    title: 'Cancelar contas selecionadas',
    submit: 'Confirmar cancelamento',
    danger: true,
    text: 'As contas sairão dos saldos em aberto. Esta ação preserva os pagamentos e não registra estorno. Você poderá reativá-las depois.',
  },
  reactivate: {
    title: 'Reativar contas canceladas',
    submit: 'Confirmar reativação',
    danger: false,
    text: 'As contas voltarão a aparecer com o saldo restante. Os valores já pagos são mantidos; uma conta totalmente paga volta como quitada.',
  },
  delete: {
    title: 'Excluir contas canceladas',
    submit: 'Excluir canceladas',
    danger: true,
    text: 'As contas canceladas e suas cobranças vinculadas serão excluídas definitivamente. Não será possível reativá-las. Vendas realizadas e histórico dos valores já pagos permanecem preservados para manter os resultados.',
  },
}

/** What takes bills out of the ledger or back into it, with the reason for the record. */
export function ReasonDialog({ action, ...props }: ChangeProps & { action: keyof typeof words }) {
  const { text, ...dialog } = words[action]
  return (
    <ChangeDialog
      {...props}
      {...dialog}
      action={action}
      answerOf={values => ({ reason: textOf(values.get('reason')) })}
    >
      <p>{text}</p>
      <MarkedLines of={props.entries} most={8} />
      <Field label="Motivo">
        <input
          className="input"
          name="reason"
          required
          minLength={3}
          autoComplete="off"
          // biome-ignore lint/a11y/noAutofocus: the reason is what the dialog asks for.
          autoFocus
        />
      </Field>
    </ChangeDialog>
  )
}
