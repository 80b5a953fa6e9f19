import { useState } from 'react'
import { rendererApi } from '../../shell/client'
import { Button } from '../../shell/kit/buttons/Button'
import { Field } from '../../shell/kit/fields/Field'
import { notify } from '../../shell/kit/notices/notify'
import { useRun } from '../../shell/use-run'

/** Who fetches an order shows its code: only the store knows whether it is the right one. */
export function PickupCode({ id, onChanged }: { id: number; onChanged(): Promise<void> }) {
  const [code, setCode] = useState('')
  const { busy, run, failure } = useRun()
  const verify = () =>
    run('verify', async () => {
      const { requiresPayment } = await rendererApi.invoke('online-orders:pickup-verify', { id, code })
      setCode('')
      await onChanged()
      if (requiresPayment) notify('Código correto. Receba o pagamento no caixa antes de entregar.', 'warning')
      else notify('Código correto. Pedido entregue.')
    })
  return (
    <form
      className="store-pickup"
      onSubmit={event => {
        event.preventDefault()
        verify()
      }}
    >
      <Field label="Código de retirada" error={failure.message}>
        <input
          className="input"
          inputMode="numeric"
          autoComplete="off"
          placeholder="6 números do cliente"
          value={code}
          onChange={event => setCode(event.target.value)}
        />
      </Field>
      <Button type="submit" busy={!!busy} disabled={!code}>
        Conferir
      </Button>
    </form>
  )
}
