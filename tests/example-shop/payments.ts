import { listPaymentMethods } from '../../main/payments/methods'
import { savePixKey, savePixMode } from '../../main/payments/providers/pix-choice'
import { savePaymentMethod } from '../../main/payments/save-method'

/** A card that costs more the longer it is paid off, and a key for PIX without a provider. */
export async function setUpPayments(): Promise<void> {
  const card = listPaymentMethods().find(({ code }) => code === 'credit_manual')!
  savePaymentMethod({
    ...card,
    feeMode: 'percent',
    feePercent: 3.19,
    installmentFeeEnabled: true,
    installmentFeeSchedule: { 2: 4.49, 3: 5.39, 4: 6.29, 5: 7.19, 6: 8.09 },
    settlementDays: 30,
  })
  await savePixKey({
    pixKey: '11222333000181',
    keyType: 'cnpj',
    merchantName: 'Mercearia Santa Rita',
    city: 'São Paulo',
  })
  await savePixMode({ mode: 'manual' })
}
