/*
 * Shows how far an online order is, reading both the sale's record and the order that `orderOf`
 * takes from the same details. Approval, preparation and delivery prefer the sale's field and fall
 * back on the order's, while payment is judged by the order alone. The messages open from a button
 * that marketplace orders do not get.
 */
import { useState } from 'react'
import { type Fields, textOf } from '../../../common/fields'
import { isOfMarketplace, isOrderPaid } from '../../../common/selling/order-steps'
import type { SaleDetailAnswer } from '../../../main/sales-history/detail'
import { Button } from '../../shell/kit/buttons/Button'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { onlineApprovalLabel, onlinePreparationLabel } from '../../shell/words/orders/labels'
import { OrderMessages } from '../../storefront/orders/OrderMessages'
import { orderOf } from '../actions/online/order'
import { saleStatusOf } from '../list/row'

/** How far an online order is. */
export function OrderTab({ details }: { details: SaleDetailAnswer }) {
  // Widened to `Fields` so that the keys below can be read by name. The fallbacks use `||`, so an
  // empty string on the sale also gives way to the order's value.
  const sale: Fields = details.sale
  const order = orderOf(details)
  // True while the messages are open. They are mounted only then, and closing them takes them out
  // again.
  const [writes, write] = useState(false)
  return (
    <>
      <Head above="CONTROLE DO PEDIDO" title="Aprovar, cobrar e acompanhar">
        {!isOfMarketplace(order) && <Button onClick={() => write(true)}>Mensagens</Button>}
      </Head>
      <dl className="bill">
        <Line name="Status">{saleStatusOf(sale).text}</Line>
        <Line name="Aprovação">{onlineApprovalLabel(sale.approval_status || order.approval_status)}</Line>
        <Line name="Preparo">{onlinePreparationLabel(sale.preparation_status || order.preparation_status)}</Line>
        <Line name="Pagamento">{isOrderPaid(order) ? 'Pago' : 'A cobrar'}</Line>
        <Line name="Entrega / retirada / mesa">
          {textOf(sale.fulfillment_label) ||
            textOf(order.fulfillment_label) ||
            textOf(sale.fulfillment_type) ||
            'Pedido online'}
        </Line>
      </dl>
      {writes && <OrderMessages order={order} onClose={() => write(false)} />}
    </>
  )
}
