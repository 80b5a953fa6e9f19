import type { ReceiptRef } from '../../../../main/finance/receipts/types'
import { rendererApi } from '../../../shell/client'
import { errorMessage } from '../../../shell/error-message'
import { notify } from '../../../shell/kit/notices/notify'

export type Delivery = 'print' | 'pdf' | 'whatsapp'

const words = {
  print: { name: 'Impressão', done: 'Comprovante enviado para impressão.' },
  pdf: { name: 'PDF', done: 'Comprovante salvo.' },
  whatsapp: { name: 'WhatsApp', done: 'Comprovante preparado no WhatsApp.' },
}

/** Hands a receipt over in one way or several, each on its own. Answers what failed; the payment stands in any case. */
export async function deliver(
  ref: ReceiptRef,
  ways: readonly Delivery[],
  to: { customerId?: number; phone?: string },
): Promise<string> {
  const failures: string[] = []
  for (const way of ways) {
    const { name, done } = words[way]
    try {
      const answer = await rendererApi.invoke('credit:financial-receipt', {
        ref,
        action: way,
        ...(way === 'whatsapp' && { customerId: to.customerId, ...(to.phone && { phone: to.phone }) }),
      })
      if (!answer.cancelled && !answer.canceled) notify(done)
    } catch (failure) {
      failures.push(`${name}: ${errorMessage(failure)}`)
    }
  }
  return failures.join(' ')
}
