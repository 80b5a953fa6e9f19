import { type Fields, textOf } from '../../../common/fields'
import type { SaleDetailAnswer } from '../../../main/sales-history/detail'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { onlineApprovalLabel, onlinePreparationLabel } from '../../shell/words/orders/labels'
import { isSalePaid } from '../../shell/words/sale/sale-record'
import { saleStatusOf } from '../list/row'

/** How far an online order is. */
export function OrderTab({ details }: { details: SaleDetailAnswer }) {
  const sale: Fields = details.sale
  const order = details.order ?? {}
  return (
    <>
      <Head above="CONTROLE DO PEDIDO" title="Aprovar, cobrar e acompanhar" />
      <dl className="bill">
        <Line name="Status">{saleStatusOf(sale).text}</Line>
        <Line name="Aprovação">{onlineApprovalLabel(sale.approval_status || order.approval_status)}</Line>
        <Line name="Preparo">{onlinePreparationLabel(sale.preparation_status || order.preparation_status)}</Line>
        <Line name="Pagamento">{isSalePaid(sale) ? 'Pago' : 'A cobrar'}</Line>
        <Line name="Entrega / retirada / mesa">
          {textOf(sale.fulfillment_label) ||
            textOf(order.fulfillment_label) ||
            textOf(sale.fulfillment_type) ||
            'Pedido online'}
        </Line>
      </dl>
    </>
  )
}
