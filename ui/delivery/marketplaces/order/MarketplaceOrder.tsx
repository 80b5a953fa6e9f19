import { type ReactNode, type Ref, useEffect, useState } from 'react'
import { type Fields, listOf, textOf } from '../../../../common/fields'
import { NextStep } from '../../../shell/kit/buttons/NextStep'
import { Head } from '../../../shell/kit/figures/Head'
import { platformNames } from '../../../shell/words/orders/labels'
import { isSame, moneyOf, type SoughtOrder } from '../marketplace'
import { useAskedAgain } from '../use-asked-again'
import { MarketplaceOrderColumn } from './MarketplaceOrderColumn'

/** An order of iFood or 99Food beside the list, as the marketplace tells of it: there it can be accepted and sent out. */
export function MarketplaceOrder({
  sought,
  canReport,
  corner,
  onClose,
  onChanged,
  children,
}: {
  sought: SoughtOrder
  canReport: boolean
  corner: Ref<HTMLButtonElement>
  onClose(): void
  /** The marketplace was asked for something: the list may show it soon. */
  onChanged(): void
  /** What stands here for an order that the marketplace doesn't list any more. */
  children: ReactNode
}) {
  const { provider, page } = sought
  const { answer, error, reload } = useAskedAgain('orders', { provider, page })
  const [kept, setKept] = useState<Fields | undefined>(sought.id === undefined ? undefined : sought)
  const fresh = listOf(answer?.rows).find(row => isSame(row, kept ?? sought))
  useEffect(() => {
    if (fresh) setKept(fresh)
  }, [fresh])

  // What the shop itself knows of the order is worth more than a long silence.
  const [isSlow, setSlow] = useState(false)
  useEffect(() => {
    const timer = setTimeout(() => setSlow(true), 2000)
    return () => clearTimeout(timer)
  }, [])

  const order = fresh ?? kept
  if (order)
    return (
      <MarketplaceOrderColumn
        order={{ ...order, provider }}
        canReport={canReport}
        corner={corner}
        onClose={onClose}
        onAsked={() => {
          onChanged()
          return reload()
        }}
      />
    )
  if (answer || error || isSlow) return children
  return (
    <>
      <section className="aside" aria-busy="true" aria-label="Pedido escolhido">
        <Head
          above={`${textOf(sought.number)} • ${platformNames[provider]}`}
          title={textOf(sought.customer) || 'Cliente'}
        />
      </section>
      <NextStep ref={corner} busy="Consultando…" total={moneyOf(sought).total} />
    </>
  )
}
