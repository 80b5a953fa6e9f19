import { ReceiptText } from 'lucide-react'
import type { RefObject } from 'react'
import { type Fields, idOf, listOf, textOf } from '../../../common/fields'
import { isCalledOff } from '../../../common/selling/order-steps'
import { OrderReceipt } from '../../delivery/orders/OrderReceipt'
import { totalOf } from '../../delivery/orders/order'
import { useOrderSteps } from '../../delivery/orders/use-order-steps'
import { rendererApi } from '../../shell/client'
import { Keys } from '../../shell/kit/buttons/Keys'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { Tag } from '../../shell/kit/figures/Tag'
import { notify } from '../../shell/kit/notices/notify'
import { hasNote, statusLabelOf, statusTypeOf, storeStepName } from './order'
import { PickupCode } from './PickupCode'

/** What the customer wants and answered, and under it what the shop does about it. */
export function StoreOrderDetail({
  order,
  corner,
  onClose,
  onChanged,
}: {
  order: Fields
  corner: RefObject<HTMLButtonElement | null>
  onClose(): void
  onChanged(): Promise<void>
}) {
  const { busy, run, next, messages, others, dialog } = useOrderSteps(order, onChanged, storeStepName)
  const id = idOf(order.id)
  const status = textOf(order.status)
  const issued = hasNote(order)

  const issue = () =>
    run('note', async () => {
      const { reused } = await rendererApi.invoke('storefront:order-fiscal-issue', { id, documentType: 'auto' })
      await onChanged()
      notify(reused ? 'A nota deste pedido já estava emitida' : 'Nota fiscal emitida e vinculada ao pedido')
    })
  const note = {
    id: 'note',
    label: issued ? 'Nota emitida' : busy === 'note' ? 'Emitindo...' : 'Emitir nota',
    icon: ReceiptText,
    disabled: issued || isCalledOff(order) || !!busy,
    press: issue,
  }
  const keys = [messages, note, ...others]

  return (
    <>
      <OrderReceipt
        order={order}
        standing={<Tag type={statusTypeOf(status)}>{statusLabelOf(status)}</Tag>}
        onClose={onClose}
      >
        <Answers order={order} />
        <PickupCode order={order} onChanged={onChanged} />
        <Keys label="Este pedido" keys={keys} onPress={key => keys.find(({ id }) => id === key)?.press()} />
      </OrderReceipt>
      <NextStep ref={corner} shortcut="Ctrl+Enter" total={totalOf(order)} disabled={!next} {...next}>
        {next?.children ?? statusLabelOf(status)}
      </NextStep>
      {dialog}
    </>
  )
}

/** What else the customer told: the store asks questions of its own. */
function Answers({ order }: { order: Fields }) {
  const asked = listOf(order.checkout_fields)
  const email = textOf(order.customer_email)
  if (!asked.length && !email) return null
  return (
    <dl className="bill" aria-label="Informações do checkout">
      {email && (
        <div>
          <dt>E-mail</dt>
          <dd>{email}</dd>
        </div>
      )}
      {asked.map(({ key, label, value }) => (
        <div key={textOf(key)}>
          <dt>{textOf(label)}</dt>
          <dd>{textOf(value) || 'Não informado'}</dd>
        </div>
      ))}
    </dl>
  )
}
