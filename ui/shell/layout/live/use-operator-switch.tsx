import { type ReactNode, useState } from 'react'
import type { OperatorView } from '../../../../common/people/operator'
import { errorMessage } from '../../error-message'
import { notify } from '../../kit/notices/notify'
import { isAdministrator } from '../access'
import { ReturnToCashierDialog } from '../dialogs/ReturnToCashierDialog'
import { SwitchToAdminDialog } from '../dialogs/SwitchToAdminDialog'
import { type CashStatus, openCashSessionOf, type Shell } from '../shell'

/**
 * Another person at this till. With an open cash session only an administrator takes over, and gives the till back;
 * without one the next person types their PIN.
 */
export function useOperatorSwitch({
  operator,
  cashStatus,
  onOperator,
  onLogout,
}: {
  operator: OperatorView
  cashStatus: CashStatus | undefined
  onOperator(operator: OperatorView): void
  onLogout(): Promise<void>
}): { switching: NonNullable<Shell['switching']>; dialog: ReactNode } {
  const [asking, setAsking] = useState<'administrator' | 'cashier' | null>(null)
  const session = openCashSessionOf(cashStatus)
  const covering =
    !!session && isAdministrator(operator) && Number(session.operator_id) > 0 && session.operator_id !== operator.id
  const cashier = session?.operator_name || 'funcionário'

  async function leave() {
    try {
      await onLogout()
    } catch (failure) {
      notify(errorMessage(failure, 'Não foi possível trocar o operador.'), 'error')
    }
  }
  const take = (next: OperatorView, message: string) => {
    setAsking(null)
    onOperator(next)
    notify(message)
  }

  const label = covering ? 'Voltar ao funcionário' : 'Trocar funcionário'
  const switching = covering
    ? {
        label,
        reason: 'RETORNO SEGURO',
        detail: `Devolver o atendimento para ${cashier}`,
        run: () => setAsking('cashier'),
      }
    : session
      ? {
          label,
          reason: 'ADMINISTRADOR',
          detail: 'PIN de administrador • caixa e venda preservados',
          run: () => setAsking('administrator'),
        }
      : { label, reason: 'CAIXA FECHADO', detail: 'Voltar à entrada do PIN', run: leave }

  const close = () => setAsking(null)
  const dialog =
    asking === 'administrator' ? (
      <SwitchToAdminDialog
        name={operator.name}
        onClose={close}
        onSwitched={next => take(next, `${next.name || 'Administrador'} entrou. Caixa e venda continuam abertos.`)}
      />
    ) : asking === 'cashier' ? (
      <ReturnToCashierDialog
        administrator={operator.name}
        cashier={cashier}
        onClose={close}
        onReturned={next => take(next, `Atendimento devolvido para ${next.name || 'o funcionário'}.`)}
      />
    ) : null
  return { switching, dialog }
}
