/*
 * Shows what was sold and how it was paid for: a ranking of the leading products, a ring of the
 * payments, and the code that a product goes by. The components work from the overview they are
 * given and keep no state.
 */
import type { StudioOverview, StudioProduct } from '../../../../common/reports/studio'
import { Ranking } from '../../../dashboard/period/Ranking'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { Head } from '../../../shell/kit/figures/Head'
import { RingChart } from '../../../shell/kit/figures/RingChart'
import { formatQuantity3 } from '../../../shell/words/formats'
import { paymentsHold } from '../words'

/**
 * The first that is filled in wins: with no sku but a barcode, the barcode is returned, and the
 * category only when both are missing.
 */
export const codeOf = ({ sku, barcode, category }: Pick<StudioProduct, 'sku' | 'barcode' | 'category'>): string =>
  sku || barcode || category || 'Sem código'

/** What sells most. */
export const BestSellers = ({ of, most = 6, title }: { of: StudioOverview; most?: number; title: string }) => (
  <Ranking
    title={title}
    rows={of.topProducts.slice(0, most).map(({ name, quantity, revenue }) => ({
      name,
      detail: `${formatQuantity3(quantity)} un.`,
      revenue,
    }))}
  />
)

/**
 * Limits only what RingChart is told to list; the totals are summed over all the payments.
 */
const listedPayments = 8

/** How the customers paid, each way with its part of the whole. */
export function Payments({ of }: { of: StudioOverview }) {
  const { payments } = of
  const total = payments.reduce((sum, { amount }) => sum + amount, 0)
  const orders = payments.reduce((sum, { sales }) => sum + sales, 0)
  // With nothing received the share is "0%" instead of a division by zero. Otherwise it has one
  // decimal at most: 50 of 150 gives 33,3%.
  const share = (amount: number) =>
    total ? `${((amount / total) * 100).toLocaleString('pt-BR', { maximumFractionDigits: 1 })}%` : '0%'
  return (
    <section className="centre-part">
      <Head above="RECEBIMENTOS" title="Pedidos por forma de pagamento" below={paymentsHold(of)} />
      <RingChart
        listed={listedPayments}
        parts={payments.map(({ name, sales, amount }) => ({
          label: name,
          detail: `${sales} pedido(s) • ${share(amount)}`,
          figure: moneyText(amount),
          value: amount,
        }))}
      >
        <b>{moneyText(total)}</b>
        <small>{orders} pedidos</small>
      </RingChart>
    </section>
  )
}
