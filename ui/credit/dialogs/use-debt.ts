import { textOf } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import type { ResultOf } from '../../../main/program/channels'
import { useRequest } from '../../shell/request'
import { useObstacle } from './use-obstacle'

export type Debt = ResultOf<'credit:booklet:detail'>
export type Installment = Debt['installments'][number]

/** A debt as it stands now. Where there is none any more, the dialog says so and goes. */
export function useDebt(creditSaleId: number, onClose: () => void) {
  const debt = useRequest('credit:booklet:detail', { creditSaleId })
  useObstacle(debt, onClose)
  return debt
}

/** What a debt is called: by its sale, its booklet or itself. */
export function debtName({ source, sale_number, booklet_code, id }: Debt['credit']): string {
  if (source === 'imported') return 'Dívida importada'
  return `Venda ${textOf(sale_number) || textOf(booklet_code) || `FIADO-${id}`}`
}

/** What is still to be paid of an installment; nothing of one that was paid or cancelled. */
export const balanceOf = ({
  status,
  amount,
  paid_amount,
}: Pick<Installment, 'status' | 'amount' | 'paid_amount'>): number =>
  status === 'open' || status === 'overdue' ? Math.max(0, roundCurrency(amount - paid_amount)) : 0
