import { FileDown, MessageCircle, Pencil, Printer, Smartphone, TriangleAlert, Undo2, UserRoundCog } from 'lucide-react'
import type { Ref } from 'react'
import { operatorHasPermission } from '../../../../common/people/roles'
import { phoneText } from '../../../../common/text'
import { Icon } from '../../../../ui/shell/kit/buttons/Icon'
import { type KeyChoice, Keys } from '../../../../ui/shell/kit/buttons/Keys'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { moneyText } from '../../../../ui/shell/kit/fields/money-text'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { Line } from '../../../../ui/shell/kit/figures/Line'
import { Tag } from '../../../../ui/shell/kit/figures/Tag'
import { useShell } from '../../../../ui/shell/layout/shell'
import { isCharged } from '../../common/states'
import type { ShownOrder } from '../../main/records'
import type { OrderActions } from '../use-order-actions'
import { amountOf, deviceText, statusText, statusTones } from '../words'

/** One order: whose device it is, what is wrong with it, and what is to be done next. */
export function ChosenOrder({
  order,
  actions,
  corner,
  onOpen,
}: {
  order: ShownOrder
  actions: OrderActions
  corner: Ref<HTMLButtonElement>
  onOpen(): void
}) {
  const { operator } = useShell('operator')
  const { id, status, sale_id } = order
  const busy = !!actions.busy
  const charges =
    order.total > 0 &&
    !isCharged(order) &&
    !['cancelled', 'delivered'].includes(status) &&
    operatorHasPermission(operator, 'sell')
  const press: Record<string, () => unknown> = {
    open: onOpen,
    print: () => actions.print(id),
    pdf: () => actions.savePdf(id),
    whatsapp: () => actions.tellCustomer(id),
    refund: () => actions.refund(sale_id!),
  }
  const keys: (KeyChoice | false)[] = [
    // Else the corner does it.
    charges && { id: 'open', label: 'Abrir', icon: Pencil },
    { id: 'print', label: 'Imprimir', icon: Printer, disabled: busy },
    { id: 'pdf', label: 'Salvar PDF', icon: FileDown, disabled: busy },
    { id: 'whatsapp', label: 'WhatsApp', title: 'Enviar no WhatsApp', icon: MessageCircle, disabled: busy },
    !!sale_id &&
      operatorHasPermission(operator, 'returns') && { id: 'refund', label: 'Devolver / reembolsar', icon: Undo2 },
  ]
  return (
    <>
      <section className="aside repair-order" aria-label="Ordem escolhida">
        <Head
          above={order.order_number}
          title={order.customer_name}
          below={
            <>
              {phoneText(order.customer_phone)} <Tag type={statusTones[status]}>{statusText(status)}</Tag>
            </>
          }
        />
        <div className="bill">
          <p>
            <Icon of={Smartphone} />
            <span className="two">
              {deviceText(order)}
              <small>{order.imei_serial ? `IMEI / série: ${order.imei_serial}` : 'Sem IMEI / número de série'}</small>
            </span>
          </p>
          <p>
            <Icon of={TriangleAlert} />
            <span className="repair-defect">{order.reported_defect}</span>
          </p>
          <p>
            <Icon of={UserRoundCog} />
            {order.technician_name || 'Técnico não definido'}
          </p>
        </div>
        {!charges && (
          <dl className="bill">
            <Line
              name="Total"
              hint={order.returned_total ? `Devolvido: ${moneyText(order.returned_total)}` : ''}
              strong
            >
              {moneyText(amountOf(order))}
            </Line>
          </dl>
        )}
        <Keys label="Esta ordem" keys={keys.filter(key => key !== false)} onPress={key => press[key]?.()} />
      </section>
      {charges ? (
        <NextStep
          ref={corner}
          shortcut="Ctrl+Enter"
          total={amountOf(order)}
          disabled={busy}
          onClick={() => actions.charge(id)}
        >
          Cobrar
        </NextStep>
      ) : (
        <NextStep ref={corner} shortcut="Ctrl+Enter" onClick={onOpen}>
          Abrir
        </NextStep>
      )}
    </>
  )
}
