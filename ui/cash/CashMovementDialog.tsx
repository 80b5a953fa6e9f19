/*
 * Dresses the shared movement dialog for a cash supply or a withdrawal. The kind selects a set of
 * texts and options from a constant table, and the remaining props are passed through as they
 * came. It keeps no state and sends nothing itself.
 */
import type { OperatorView } from '../../common/people/operator'
import type { MovementType } from '../../common/selling/cash'
import { Head } from '../shell/kit/figures/Head'
import type { notify } from '../shell/kit/notices/notify'
import { MovementDialog, type MovementWords } from './form/MovementDialog'

export type CashMovementDialogProps = {
  kind: MovementType
  operator: OperatorView
  /**
   * Only the type is imported, so the caller hands in the function that shows the messages.
   */
  notify: typeof notify
  /** Awaited before the dialog closes, so that the screen below is right when it is seen. */
  onChanged?(): unknown
  onClose(): void
}

/**
 * Both heads use this sentence, so a change here shows for supplies and withdrawals alike.
 */
const linked = 'O movimento fica vinculado ao caixa, turno, horário e funcionário.'

/**
 * Keyed by the movement type, so a new type does not compile until it has its texts. Only the
 * withdrawal has purposes and a PIN entry, while the supply carries a notice that none is needed.
 * The usual purpose, "other", is one of the codes in the list and has to remain so.
 */
const words: Record<MovementType, MovementWords> = {
  supply: {
    title: 'Adicionar dinheiro ao caixa',
    head: <Head above="ENTRADA RÁPIDA" title="Registrar suprimento" below={linked} />,
    noteLabel: 'Motivo',
    notePlaceholder: 'Informe de onde veio o dinheiro',
    supplyNotice: <Head title="Suprimento sem PIN" below="A entrada fica registrada para a conferência do Host." />,
    submit: 'Adicionar ao caixa',
    done: 'Suprimento registrado.',
  },
  withdrawal: {
    title: 'Sangria rápida do caixa',
    head: <Head above="SAÍDA PROTEGIDA" title="Registrar sangria" below={linked} />,
    noteLabel: 'Motivo e detalhes',
    notePlaceholder: 'Informe por que o valor saiu do caixa',
    purposes: {
      label: 'Destino / finalidade',
      usual: 'other',
      choices: [
        { code: 'cash_storage', label: 'Guardar no cofre / retirar da gaveta' },
        { code: 'purchase', label: 'Compra' },
        { code: 'supplier_payment', label: 'Pagamento a fornecedor' },
        { code: 'employee_payment', label: 'Pagamento a funcionário' },
        { code: 'delivery_platform', label: 'iFood / entrega / motoboy' },
        { code: 'transfer', label: 'Transferência / depósito bancário' },
        { code: 'other', label: 'Outro destino' },
      ],
    },
    pin: {
      placeholder: 'PIN pessoal autorizado para sangria',
      hint: 'Todos podem solicitar. Quem tem a permissão Autorizar sangria libera a retirada com seu PIN. O registro identifica o operador e o autorizador.',
    },
    submit: 'Confirmar sangria',
    done: 'Sangria registrada.',
  },
}

/** A supply or a withdrawal from wherever one is, mostly between two sales. */
export const CashMovementDialog = ({ kind, ...dialog }: CashMovementDialogProps) => (
  <MovementDialog {...dialog} kind={kind} words={words[kind]} />
)
