import { Banknote, Check, MessageCircle, X } from 'lucide-react'
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { type Fields, idOf, textOf } from '../../../common/fields'
import { moneyBackText } from '../../../common/selling/money-back'
import {
  nextOrderStep,
  type OrderStep,
  orderStepName,
  orderSteps,
  paidOutside,
} from '../../../common/selling/order-steps'
import { ReasonDialog, reasons } from '../../sales/actions/online/ReasonDialog'
import { rendererApi } from '../../shell/client'
import type { KeyChoice } from '../../shell/kit/buttons/Keys'
import { notify, tellsFailure } from '../../shell/kit/notices/notify'
import { useShell } from '../../shell/layout/shell'
import { useRun } from '../../shell/use-run'
import { OrderMessages } from '../../storefront/orders/OrderMessages'

type Key = KeyChoice & { press(): void }

const icons = { charge: Banknote, cancel: X }

/** Four keys stand side by side: each has room for one word. */
const shortName = (name: string) => (name === 'Confirmar retirada' ? 'Entregue' : name.split(' ')[0]!)

/** What one can do with an order beside its list: the usual step fills the corner, all others are keys above it. */
export function useOrderSteps(order: Fields, onChanged: () => unknown, nameOf = orderStepName) {
  const { operator } = useShell('operator')
  const navigate = useNavigate()
  const { busy, run } = useRun()
  const [dialog, setDialog] = useState<'cancel' | 'messages'>()
  const id = idOf(order.id)
  const close = () => setDialog(undefined)

  const act = (action: OrderStep, reason?: string) =>
    run(action, async () => {
      const by = textOf(operator.name) || 'PDV'
      await rendererApi.invoke('storefront:order-action', { id, action, operator: by, ...(reason && { reason }) })
      await onChanged()
      // What is left to do about its money has been told just now.
      if (!tellsFailure()) notify('Pedido atualizado')
    })
  function take(step: OrderStep) {
    if (step === 'charge') navigate(`/venda-rapida?order=${id}&action=pay`)
    else if (step === 'cancel') setDialog('cancel')
    else act(step)
  }

  const next = nextOrderStep(order)
  const others = orderSteps(order).filter(step => step !== next)
  const messages: Key = {
    id: 'messages',
    label: 'Mensagens',
    icon: MessageCircle,
    press: () => setDialog('messages'),
  }
  return {
    busy,
    run,
    next: next && {
      children: nameOf(order, next),
      danger: next === 'cancel',
      busy: busy === next,
      // The order may have moved on before the step that moved it is over: a press would be lost.
      disabled: !!busy,
      onClick: () => take(next),
    },
    messages,
    others: others.reverse().map(
      (step): Key => ({
        id: step,
        label: shortName(nameOf(order, step)),
        title: orderStepName(order, step),
        icon: step === 'charge' || step === 'cancel' ? icons[step] : Check,
        disabled: !!busy,
        press: () => take(step),
      }),
    ),
    dialog: (
      <>
        {dialog === 'cancel' && (
          <ReasonDialog
            {...reasons.cancel}
            moneyBack={moneyBackText(paidOutside(order))}
            onClose={close}
            onReason={reason => {
              close()
              act('cancel', reason)
            }}
          />
        )}
        {dialog === 'messages' && <OrderMessages order={order} onClose={close} />}
      </>
    ),
  }
}
