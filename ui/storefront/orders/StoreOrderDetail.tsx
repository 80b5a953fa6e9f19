import { Banknote, MessageCircle, ReceiptText, X } from 'lucide-react'
import { type RefObject, useState } from 'react'
import { useNavigate } from 'react-router'
import { type Fields, idOf, listOf, textOf } from '../../../common/fields'
import { OrderReceipt } from '../../delivery/orders/OrderReceipt'
import { isPaid, totalOf } from '../../delivery/orders/order'
import { ReasonDialog, reasons } from '../../sales/actions/online/OnlineOrderControl'
import type { OrderAction } from '../../sales/actions/online/order'
import { rendererApi } from '../../shell/client'
import { Keys } from '../../shell/kit/buttons/Keys'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { Tag } from '../../shell/kit/figures/Tag'
import { notify } from '../../shell/kit/notices/notify'
import { useShell } from '../../shell/layout/shell'
import { useRun } from '../../shell/use-run'
import { useStoreForm } from '../form'
import { OrderMessages } from './OrderMessages'
import { hasNote, mayCancel, nextStepOf, statusLabelOf, statusTypeOf } from './order'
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
  const { operator } = useShell('operator')
  const { config } = useStoreForm()
  const { busy, run } = useRun()
  const navigate = useNavigate()
  const [dialog, setDialog] = useState<'cancel' | 'messages'>()
  const id = idOf(order.id)
  const status = textOf(order.status)
  const next = nextStepOf(order)
  const issued = hasNote(order)

  const act = (action: OrderAction, reason?: string) =>
    run(action, async () => {
      const by = textOf(operator.name) || 'PDV'
      await rendererApi.invoke('storefront:order-action', { id, action, operator: by, ...(reason && { reason }) })
      await onChanged()
      notify('Pedido atualizado')
    })
  const issue = () =>
    run('note', async () => {
      const { reused } = await rendererApi.invoke('storefront:order-fiscal-issue', { id, documentType: 'auto' })
      await onChanged()
      notify(reused ? 'A nota deste pedido já estava emitida' : 'Nota fiscal emitida e vinculada ao pedido')
    })

  return (
    <>
      <OrderReceipt
        order={order}
        standing={<Tag type={statusTypeOf(status)}>{statusLabelOf(status)}</Tag>}
        onClose={onClose}
      >
        <Answers order={order} />
        {status === 'ready' && order.fulfillment === 'pickup' && Number(config.pickup_code_enabled) !== 0 && (
          <PickupCode id={id} onChanged={onChanged} />
        )}
        <Keys
          label="Este pedido"
          keys={[
            { id: 'messages', label: 'Mensagens', icon: MessageCircle },
            {
              id: 'note',
              label: issued ? 'Nota emitida' : busy === 'note' ? 'Emitindo...' : 'Emitir nota',
              icon: ReceiptText,
              disabled: issued || !!busy,
            },
            ...(mayCancel(order) && !isPaid(order)
              ? [{ id: 'charge', label: 'Cobrar', title: 'Cobrar no caixa', icon: Banknote }]
              : []),
            ...(mayCancel(order) ? [{ id: 'cancel', label: 'Cancelar', icon: X, disabled: !!busy }] : []),
          ]}
          onPress={key => {
            if (key === 'note') issue()
            else if (key === 'charge') navigate(`/venda-rapida?order=${id}&action=pay`)
            else setDialog(key as 'cancel' | 'messages')
          }}
        />
      </OrderReceipt>
      <NextStep
        ref={corner}
        shortcut="Ctrl+Enter"
        total={totalOf(order)}
        disabled={!next}
        busy={busy === next?.action}
        onClick={() => next && act(next.action)}
      >
        {next?.label ?? statusLabelOf(status)}
      </NextStep>
      {dialog === 'cancel' && (
        <ReasonDialog
          {...reasons.cancel}
          onClose={() => setDialog(undefined)}
          onReason={reason => {
            setDialog(undefined)
            act('cancel', reason)
          }}
        />
      )}
      {dialog === 'messages' && <OrderMessages order={order} onClose={() => setDialog(undefined)} />}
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
