import { Truck } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { useLocation } from 'react-router'
import { isKitchenEnabled } from '../../../../ui/checkout/sale/service-mode'
import { isPaying, isWorking } from '../../../../ui/pos/payments/paying'
import { setPosIfChanged, usePos } from '../../../../ui/pos/state'
import { rendererApi } from '../../../../ui/shell/client'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import { usePush } from '../../../../ui/shell/layout/live/use-push'
import { isDocumentVisible, usePolling } from '../../../../ui/shell/layout/use-polling'
import { usePageEvent } from '../../../../ui/shell/page-events'
import type { DeliveriesTab } from '../DeliveriesScreen'
import { openDeliveries } from './DeliveriesWindow'
import { openDeliverySale } from './open-sale'
import { takeDelivery526 } from './queue'

const everyMs = 15_000

/** "Entregas: 3 em andamento", and what goes on at the till for them as long as its screen is open. */
export function DeliveriesButton() {
  const maySell = useCapabilities()
  const drives = usePos(state => state.doorMethods !== null && !isKitchenEnabled(state))
  const open = useOpenDeliveries(maySell === true, drives)
  useHandOver(maySell !== undefined)
  usePageEvent<{ tab?: DeliveriesTab } | null>('quorvo:open-deliveries', asked =>
    openDeliveries({ initialTab: asked?.tab }),
  )
  // Orders that were taken before a kitchen was opened, or before another computer became the Host, end here.
  if (!drives && !open) return null
  return (
    <Button look="ghost" icon={Truck} onClick={() => openDeliveries()}>
      Entregas: {open} em andamento
    </Button>
  )
}

/** Whether this operator may see deliveries at all; undefined until it is known. */
function useCapabilities(): boolean | undefined {
  const operatorId = usePos(state => state.operator?.id)
  const [maySell, setMaySell] = useState<boolean>()
  const newest = useRef(0)
  const failed = useRef(false)
  async function read() {
    const mine = ++newest.current
    const answer = await rendererApi.invoke('gas:capabilities').catch(() => null)
    if (mine !== newest.current) return
    failed.current = !answer
    setPosIfChanged({ doorMethods: answer?.enabled && answer.host ? answer.methods : null })
    setMaySell(answer?.enabled)
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: another operator has other rights.
  useEffect(() => void read(), [operatorId])
  // One lost answer must not end the deliveries of the day.
  usePolling(() => failed.current && read(), everyMs)
  usePush('sync:data-updated', ({ scopes }) => {
    if (scopes?.includes('payment-methods')) read()
  })
  return maySell
}

/** How many orders wait or are on the road. Where none can be added, nobody goes on asking once there are none. */
function useOpenDeliveries(maySell: boolean, drives: boolean): number {
  const [open, setOpen] = useState<number>()
  const asking = useRef(false)
  async function count() {
    if (!maySell || asking.current || !isDocumentVisible()) return
    asking.current = true
    try {
      const { counts } = await rendererApi.invoke('gas:overview', { summaryOnly: true })
      const ofOpen = counts.filter(({ status }) => status === 'waiting' || status === 'in_transit')
      setOpen(ofOpen.reduce((sum, { count }) => sum + count, 0))
    } catch {
      // What is known stays, and the next turn tells.
    } finally {
      asking.current = false
    }
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: once it is known who asks.
  useEffect(() => void count(), [maySell])
  usePolling(() => (drives || open) && count(), everyMs)
  usePageEvent('quorvo:deliveries-changed', count)
  usePageEvent('visibilitychange', () => (drives || open) && count(), document)
  return open ?? 0
}

/** "Novo pedido" on the screen of all deliveries leads here, and may come while a sale is being concluded. */
function useHandOver(known: boolean): void {
  const asked = new URLSearchParams(useLocation().search).get('deliveryNew526')
  const here = usePos(state => state.doorMethods !== null)
  const free = usePos(state => !isWorking(state) && !isPaying(state) && !state.lookups)
  useEffect(() => {
    const delivery = asked && known && (free || !here) && takeDelivery526()
    if (!delivery) return
    if (here) openDeliverySale(delivery.customer)
    else notify('As entregas são administradas no computador Host desta empresa.', 'warning')
  }, [asked, known, here, free])
}
