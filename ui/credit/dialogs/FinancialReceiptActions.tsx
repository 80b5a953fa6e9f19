import { useState } from 'react'
import type { ReceiptRef } from '../../../main/finance/receipts/types'
import { Button } from '../../shell/kit/buttons/Button'
import { Field } from '../../shell/kit/fields/Field'
import { Notice } from '../../shell/kit/notices/Notice'
import { useRequest } from '../../shell/request'
import type { FinancialReceiptActionsProps } from './props'
import { type Delivery, deliver } from './receipt/deliver'

/** Another receipt begins anew. */
export const FinancialReceiptActions = ({ receiptRef }: FinancialReceiptActionsProps) => (
  <Actions key={`${receiptRef.kind}:${receiptRef.id}`} of={receiptRef} />
)

function Actions({ of: ref }: { of: ReceiptRef }) {
  const detail = useRequest('credit:financial-receipt', { ref })
  const [chosen, choose] = useState(0)
  const [phone, setPhone] = useState('')
  const [busy, setBusy] = useState(false)
  const [failure, setError] = useState('')
  const recipients = detail.data?.recipients
  const recipient = recipients?.length === 1 ? recipients[0] : recipients?.find(({ id }) => id === chosen)
  const error = failure || detail.error

  async function run(...ways: Delivery[]) {
    if (ways.includes('whatsapp') && !(recipient && (phone.trim() || recipient.phone)))
      return setError('Escolha o cliente e informe o WhatsApp para preparar o comprovante.')
    setBusy(true)
    setError('')
    setError(await deliver(ref, ways, { customerId: recipient?.id, phone: phone.trim() }))
    setBusy(false)
  }

  const nobody = !recipients?.length
  return (
    <section className="receipt-delivery" aria-label="Entregar comprovante">
      <p className="quiet">
        Imprima, envie pelo WhatsApp ou use as duas opções. Reabrir o comprovante não registra outro pagamento.
      </p>
      {recipients && recipients.length > 1 && (
        <Field label="Cliente do comprovante">
          <select
            className="input"
            disabled={busy}
            value={chosen}
            onChange={event => {
              choose(Number(event.target.value))
              setPhone('')
            }}
          >
            <option value={0}>Selecione o destinatário</option>
            {recipients.map(({ id, name }) => (
              <option key={id} value={id}>
                {name}
              </option>
            ))}
          </select>
        </Field>
      )}
      {recipient && !recipient.phone && (
        <Field label="WhatsApp do cliente">
          <input
            className="input"
            type="tel"
            placeholder="DDD e número"
            disabled={busy}
            value={phone}
            onChange={event => setPhone(event.target.value)}
          />
        </Field>
      )}
      {recipients?.length === 0 && (
        <p className="quiet">Este pagamento não possui cliente vinculado para envio pelo WhatsApp.</p>
      )}
      <div className="tools">
        <Button disabled={busy} onClick={() => run('print')}>
          Imprimir comprovante
        </Button>
        <Button disabled={busy || nobody} onClick={() => run('whatsapp')}>
          Enviar no WhatsApp
        </Button>
        <Button disabled={busy || nobody} onClick={() => run('print', 'whatsapp')}>
          Imprimir e WhatsApp
        </Button>
        <Button disabled={busy} onClick={() => run('pdf')}>
          Salvar PDF
        </Button>
      </div>
      {busy && (
        <small className="quiet" role="status">
          Preparando comprovante…
        </small>
      )}
      <Notice type="error">{error && `${error.replace(/[.]?$/, '.')} O pagamento continua registrado.`}</Notice>
    </section>
  )
}
