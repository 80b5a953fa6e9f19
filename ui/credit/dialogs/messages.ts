import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { warn } from '../../shell/kit/notices/warn'

/* What follows in the customer's conversation. The debt is booked by then: a failure is told as that and nothing more. */

export async function openPaymentMessage(paymentId: number): Promise<void> {
  try {
    await rendererApi.invoke('credit:whatsapp-payment', { paymentId })
  } catch (failure) {
    warn(`Pagamento registrado, mas o WhatsApp não abriu: ${errorMessage(failure)}`)
  }
}

export async function openDebtMessage(installmentId: number): Promise<void> {
  try {
    await rendererApi.invoke('credit:whatsapp', { installmentId })
  } catch (failure) {
    warn(`Dívida criada, mas o WhatsApp não abriu: ${errorMessage(failure)}`)
  }
}
