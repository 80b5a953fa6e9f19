import './counter.css'
import { useState } from 'react'
import { type Fields, idOf } from '../../../common/fields'
import { isFetched, isOfMarketplace } from '../../../common/selling/order-steps'
import { rendererApi } from '../../shell/client'
import { Button } from '../../shell/kit/buttons/Button'
import { Field } from '../../shell/kit/fields/Field'
import { notify } from '../../shell/kit/notices/notify'
import { useRequest } from '../../shell/request'
import { useRun } from '../../shell/use-run'

type Props = { order: Fields; onChanged(): unknown }

/** Who fetches an order shows its code, in a store that gives them out. */
export const PickupCode = (props: Props) =>
  isFetched(props.order) && !isOfMarketplace(props.order) && <AskedCode {...props} />

/** Only the store knows whether it is the right one. */
function AskedCode({ order, onChanged }: Props) {
  const id = idOf(order.id)
  const store = useRequest('storefront:config')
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
  if (!store.data || Number(store.data.pickup_code_enabled ?? 1) === 0) return null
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
