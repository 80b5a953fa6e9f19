/*
 * Holds the texts of the cash movement dialog, keyed by movement type, so that one dialog can
 * serve both directions of money. A supply carries a notice in place of a PIN, while a withdrawal
 * carries a list of purposes and the wording of the PIN field. Since the record is typed over the
 * movement type, adding a type there fails to compile until its words exist here.
 */
import type { MovementType } from '../../../common/selling/cash'
import { Head } from '../../shell/kit/figures/Head'
import { cashWithdrawalPurposes } from '../../shell/words/sale/cash-labels'
import type { MovementWords } from '../form/MovementDialog'

/**
 * Shared by both movements, because the amount is typed alike: a plain 8 means eight reais, not
 * eight cents.
 */
const amountHint = 'Digite 8 para registrar R$ 8,00.'

/** The words of the cash screen for a supply and a withdrawal. */
export const movementWords: Record<MovementType, MovementWords> = {
  supply: {
    title: 'Adicionar suprimento',
    amountHint,
    noteLabel: 'Motivo',
    notePlaceholder: 'Informe o motivo da movimentação',
    supplyNotice: (
      <Head
        title="Suprimento sem PIN"
        below="O valor entra na gaveta e fica registrado com caixa, turno, funcionário e motivo."
      />
    ),
    submit: 'Confirmar',
    done: 'Suprimento registrado',
  },
  withdrawal: {
    title: 'Registrar sangria',
    amountHint,
    noteLabel: 'Motivo e detalhes',
    notePlaceholder: 'Ex.: pagamento do almoço, compra de material ou valor guardado no cofre',
    purposes: { label: 'O que foi feito com o valor?', choices: cashWithdrawalPurposes, usual: 'cash_storage' },
    pin: {
      placeholder: 'PIN pessoal com permissão para sangria',
      hint: 'Todos podem solicitar. A permissão Autorizar sangria habilita o PIN do responsável a liberar a retirada.',
    },
    submit: 'Confirmar',
    done: 'Sangria registrada',
  },
}
