import { Printer } from 'lucide-react'
import type { Ref } from 'react'
import { useNavigate } from 'react-router'
import { type Fields, idOf } from '../../../common/fields'
import { isOfMarketplace } from '../../../common/selling/order-steps'
import { rendererApi } from '../../shell/client'
import { Keys } from '../../shell/kit/buttons/Keys'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { Tag } from '../../shell/kit/figures/Tag'
import { notify } from '../../shell/kit/notices/notify'
import { PickupCode } from '../../storefront/orders/PickupCode'
import { OrderReceipt } from './OrderReceipt'
import { statusLabel, totalOf, waitsForShop } from './order'
import { useOrderSteps } from './use-order-steps'

/** One order, and under it what one can do. */
export function OrderColumn({
  order,
  corner,
  onClose,
  onChanged,
}: {
  order: Fields
  corner: Ref<HTMLButtonElement>
  onClose(): void
  onChanged(): unknown
}) {
  const navigate = useNavigate()
  const { busy, run, next, messages, others, dialog } = useOrderSteps(order, onChanged)
  // Its marketplace doesn't tell of this one any more: what the shop itself knows of it stands among the sales.
  const isForeign = isOfMarketplace(order)

  async function printCentreOrderToKitchen() {
    const { skipped } = await rendererApi.invoke('delivery:order:print', { order, printerSlot: 'both' })
    if (skipped) notify('Configure as impressoras em Configurações → Cozinha.', 'warning')
    else notify('Pedido enviado às impressoras configuradas.')
  }
  const print = {
    id: 'print',
    label: 'Imprimir',
    title: 'Imprimir cozinha',
    icon: Printer,
    disabled: !!busy,
    press: () => run('print', printCentreOrderToKitchen),
  }
  const keys = isForeign ? [print] : [messages, print, ...others]

  return (
    <>
      <OrderReceipt
        order={order}
        standing={<Tag type={waitsForShop(order)}>{statusLabel(order)}</Tag>}
        onClose={onClose}
      >
        <PickupCode order={order} onChanged={onChanged} />
        <Keys label="Este pedido" keys={keys} onPress={key => keys.find(({ id }) => id === key)?.press()} />
      </OrderReceipt>
      {isForeign ? (
        <NextStep
          ref={corner}
          shortcut="Ctrl+Enter"
          total={totalOf(order)}
          onClick={() => navigate(`/vendas?sale=online:${idOf(order.id)}`)}
        >
          Operar na central de vendas
        </NextStep>
      ) : (
        <NextStep ref={corner} shortcut="Ctrl+Enter" total={totalOf(order)} disabled={!next} {...next}>
          {next?.children ?? statusLabel(order)}
        </NextStep>
      )}
      {dialog}
    </>
  )
}
