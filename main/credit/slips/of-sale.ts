import { textOf } from '../../../common/fields'
import { creditBookletInstallments, creditBookletRow } from '../booklet/booklet'
import { handleDocument } from './document'
import type { SlipAction } from './types'

/** Whether a debt is paid by bank slips: the banks' own documents take the place of the booklet then. */
export function isBankCredit501(creditSaleId: number): boolean {
  const { booklet_charge_type, booklet_code } = creditBookletRow(creditSaleId)
  return booklet_charge_type === 'boleto' || textOf(booklet_code).startsWith('BOL-')
}

/** The slip of one installment; where a debt has a single one, it needs no name. */
export async function openBankCredit501(creditSaleId: number, action: SlipAction, installmentId?: number | null) {
  const installments = creditBookletInstallments(creditSaleId)
  if (!installmentId && installments.length !== 1)
    throw new Error('Abra Boletos e Pix para selecionar e imprimir o boleto bancário de cada parcela.')
  const installment = installmentId ? installments.find(({ id }) => id === installmentId) : installments[0]
  if (!installment) throw new Error('Boleto não encontrado.')
  return handleDocument({ creditSaleId, installmentId: installment.id, action })
}
