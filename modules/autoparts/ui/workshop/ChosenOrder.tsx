import { Car, FileDown, Printer, TriangleAlert, UserRoundCog } from 'lucide-react'
import type { Ref } from 'react'
import { phoneText } from '../../../../common/text'
import { ItemRoll } from '../../../../ui/service-orders/OrderBill'
import { rendererApi } from '../../../../ui/shell/client'
import { Icon } from '../../../../ui/shell/kit/buttons/Icon'
import { Keys } from '../../../../ui/shell/kit/buttons/Keys'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { moneyText } from '../../../../ui/shell/kit/fields/money-text'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { Line } from '../../../../ui/shell/kit/figures/Line'
import { Tag } from '../../../../ui/shell/kit/figures/Tag'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import { useRun } from '../../../../ui/shell/use-run'
import { plateText } from '../../common/plate'
import { orderItems, orderStatusText } from '../../common/workshop'
import type { ListedOrder } from '../../main/workshop/orders/list'
import { orderStatusTones } from './words'

/** One order: whose car it is, what is wrong with it, and its paper, today or long after it was delivered. */
export function ChosenOrder({
  order,
  corner,
  onOpen,
}: {
  order: ListedOrder
  corner: Ref<HTMLButtonElement>
  onOpen(): void
}) {
  const { busy, run } = useRun()
  const { id, status } = order
  const press: Record<string, () => unknown> = {
    print: () =>
      run('print', async () => {
        const { filePath, printerName } = await rendererApi.invoke('autoparts:work-orders:print', { id })
        if (filePath) notify(`Sem impressora: ordem salva como ${printerName}.`, 'info')
      }),
    pdf: () => run('pdf', () => rendererApi.invoke('autoparts:work-orders:pdf', { id })),
  }
  return (
    <>
      <section className="aside" aria-label="Ordem escolhida">
        <Head
          above={order.order_number}
          title={order.customer_name}
          below={
            <>
              {phoneText(order.customer_phone)} <Tag type={orderStatusTones[status]}>{orderStatusText(status)}</Tag>
            </>
          }
        />
        <div className="bill">
          <p>
            <Icon of={Car} />
            <span className="two">
              {order.vehicle_description || 'Sem veículo'}
              <small>
                {[plateText(order.plate) || 'Sem placa', `${order.mileage.toLocaleString('pt-BR')} km`].join(' • ')}
              </small>
            </span>
          </p>
          <p>
            <Icon of={TriangleAlert} />
            <span className="parts-words">{order.diagnosis || order.reported_issue || '—'}</span>
          </p>
          <p>
            <Icon of={UserRoundCog} />
            {[order.mechanic_name || 'Mecânico não definido', order.workshop_box].filter(Boolean).join(' • ')}
          </p>
        </div>
        <ItemRoll items={orderItems(order.items_json)} />
        <dl className="bill">
          <Line name="Total" strong>
            {moneyText(order.total)}
          </Line>
        </dl>
        <Keys
          label="Esta ordem"
          keys={[
            { id: 'print', label: 'Imprimir', icon: Printer, disabled: !!busy },
            { id: 'pdf', label: 'Salvar PDF', icon: FileDown, disabled: !!busy },
          ]}
          onPress={key => press[key]?.()}
        />
      </section>
      <NextStep ref={corner} shortcut="Ctrl+Enter" onClick={onOpen}>
        Abrir
      </NextStep>
    </>
  )
}
