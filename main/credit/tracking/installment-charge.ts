import { idOf } from '../../../common/fields'
import { type Charge, chargeOf } from '../../../common/finance/charge'
import { state } from '../../frame/state'
import { bookletInstallment } from '../booklet/booklet'
import { hearOfCharges } from './by-hand'

/** How the charge of one installment stands now, for whoever waits for its money at the counter. What was paid is booked. */
export async function installmentCharge({ installmentId }: { installmentId: number }): Promise<Charge> {
  if (!state.currentOperator) throw new Error('Entre como operador para consultar os recebimentos.')
  await hearOfCharges([idOf(installmentId)])
  const installment = bookletInstallment(installmentId)
  return installment ? chargeOf(installment) : { is: 'none' }
}
