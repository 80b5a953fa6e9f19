import { creditInstallments } from '../../database/schema/credit'
import { updateRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import type { CreditInstallmentRow } from '../rows'
import type { BookletInstallment } from './types'

type ChargeColumn = Extract<keyof CreditInstallmentRow, `booklet_${string}`>
type Charge = Partial<Pick<CreditInstallmentRow, ChargeColumn>>

const none = {
  booklet_payment_id: '',
  booklet_pix_payload: '',
  booklet_pix_qr_data_url: '',
  booklet_boleto_line: '',
  booklet_boleto_barcode: '',
  booklet_payment_url: '',
  booklet_expires_at: '',
  booklet_admin_note: '',
} satisfies Charge

/** A charge takes the place of the one before, or the reason why there is none. Nothing of the older one stays. */
export function storeCharge(installmentId: number, charge: Charge): void {
  const stamp = now()
  updateRow(state.db, creditInstallments, installmentId, {
    ...none,
    ...charge,
    booklet_generated_at: stamp,
    updated_at: stamp,
  })
}

/** What the provider tells of the charge that is there. The same again is not written: the row would travel. */
export function changeCharge(installment: BookletInstallment, charge: Charge): void {
  const differs = Object.entries(charge).some(([column, value]) => installment[column as ChargeColumn] !== value)
  if (differs) updateRow(state.db, creditInstallments, installment.id, { ...charge, updated_at: now() })
}
