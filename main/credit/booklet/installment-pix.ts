import { textOf } from '../../../common/fields'
import { toCents } from '../../../common/money'
import { isOwed, openBalance } from '../open-balance'
import { creditStatusRefresh } from '../status-refresh'
import { bookletInstallment } from './booklet'
import { createCreditBookletCharge } from './charge'
import type { BookletInstallment, InstallmentPix } from './types'

/** A PIX for exactly what is open of one installment, for a customer who pays at the counter or from home. */
export async function creditInstallmentPix(request: {
  installmentId: number
  force?: boolean
}): Promise<InstallmentPix> {
  creditStatusRefresh()
  const { id, credit_sale_id } = owedInstallment(request.installmentId)
  const charge = await createCreditBookletCharge({
    creditSaleId: credit_sale_id,
    installmentId: id,
    force: request.force === true,
    chargeType: 'pix',
  })
  const installment = owedInstallment(id)
  const [pixPayload, qrCodeDataUrl] = [installment.booklet_pix_payload, installment.booklet_pix_qr_data_url].map(textOf)
  const amount = openBalance(installment)
  // Earlier versions did not keep for how much a code was made.
  const charged = installment.booklet_charge_amount_cents || toCents(amount)
  // What is shown is what will be booked: an older code, or one for another amount, would be paid in vain.
  if (charge.ok === false || !(pixPayload || qrCodeDataUrl) || charged !== toCents(amount))
    throw new Error(
      charge.warning || 'Não foi possível gerar o PIX. Configure uma chave PIX ou conecte um provedor automático.',
    )
  const provider = textOf(installment.booklet_payment_provider)
  return {
    ok: true,
    installmentId: id,
    creditSaleId: credit_sale_id,
    amount,
    provider,
    paymentId: textOf(installment.booklet_payment_id),
    status: textOf(installment.booklet_payment_status) || 'pending',
    pixPayload: pixPayload!,
    qrCodeDataUrl: qrCodeDataUrl!,
    paymentUrl: textOf(installment.booklet_payment_url),
    expiresAt: textOf(installment.booklet_expires_at) || null,
    automaticSettlement: ['mercadopago', 'pagbank', 'stone'].includes(provider),
  }
}

function owedInstallment(id: unknown): BookletInstallment {
  const installment = bookletInstallment(id)
  if (!installment || !isOwed(installment)) throw new Error('Parcela inválida ou já paga.')
  return installment
}
