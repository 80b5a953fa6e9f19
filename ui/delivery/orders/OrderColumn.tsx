import { Printer } from 'lucide-react'
import type { Ref } from 'react'
import { useNavigate } from 'react-router'
import { type Fields, idOf } from '../../../common/fields'
import { rendererApi } from '../../shell/client'
import { Keys } from '../../shell/kit/buttons/Keys'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { Tag } from '../../shell/kit/figures/Tag'
import { notify } from '../../shell/kit/notices/notify'
import { useRun } from '../../shell/use-run'
import { OrderReceipt } from './OrderReceipt'
import { statusLabel, totalOf, waitsForShop } from './order'

/** One order, and under it what one can do. */
export function OrderColumn({
  order,
  corner,
  onClose,
}: {
  order: Fields
  corner: Ref<HTMLButtonElement>
  onClose(): void
}) {
  const navigate = useNavigate()
  const { busy, run } = useRun()

  async function printCentreOrderToKitchen() {
    const { skipped } = await rendererApi.invoke('delivery:order:print', { order, printerSlot: 'both' })
    if (skipped) notify('Configure as impressoras em Configurações → Cozinha.', 'warning')
    else notify('Pedido enviado às impressoras configuradas.')
  }

  return (
    <>
      <OrderReceipt
        order={order}
        standing={<Tag type={waitsForShop(order)}>{statusLabel(order)}</Tag>}
        onClose={onClose}
      >
        <Keys
          label="Este pedido"
          keys={[{ id: 'print', label: 'Imprimir cozinha', icon: Printer, disabled: !!busy }]}
          onPress={() => run('print', printCentreOrderToKitchen)}
        />
      </OrderReceipt>
      <NextStep
        ref={corner}
        shortcut="Ctrl+Enter"
        total={totalOf(order)}
        onClick={() => navigate(`/vendas?sale=online:${idOf(order.id)}`)}
      >
        Operar na central de vendas
      </NextStep>
    </>
  )
}
