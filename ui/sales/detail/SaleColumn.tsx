/*
 * Draws the open sale as a receipt beside the list, with its actions below. It starts from the row
 * that the list already knew and fills in goods and payments once the details arrive. A failed
 * load replaces only the goods, by a retry, while heading, sums and keys stay. The actions come
 * ready from `steps`: `next` fills the large button and `others` the row of keys.
 */
import './sale-column.css'
import { X } from 'lucide-react'
import type { Ref } from 'react'
import { type Fields, numberOf } from '../../../common/fields'
import { goodsAsShown } from '../../../common/selling/goods-as-shown'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { Keys } from '../../shell/kit/buttons/Keys'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { RequestFailed } from '../../shell/kit/lists/RequestFailed'
import { Notice } from '../../shell/kit/notices/Notice'
import { originOf, saleNumberOf, saleStatusOf, whenOf } from '../list/row'
import { itemFacts, livePayments, sumsOf, totalOf } from './facts'
import { lastActionNews } from './last-action'
import type { OpenSaleState } from './use-open-sale'
import type { SaleSteps } from './use-sale-steps'

/** One sale as its receipt: what was sold, how it was paid, and under it what one can do. */
export function SaleColumn({
  state,
  steps,
  corner,
}: {
  state: OpenSaleState
  /**
   * A pressed key comes back as an id and is looked up in `others` to run its `press`. An id that
   * is not there does nothing.
   */
  steps: SaleSteps
  /**
   * Handed through to the button of `NextStep`, so the owner of this column can reach that
   * element.
   */
  corner: Ref<HTMLButtonElement>
}) {
  // This may be rendered only while a sale is open: without one, taking `state.open` apart throws.
  const { details, known, error, id } = state.open!
  // The list's row stands in until the details are there, so number, customer and status show at
  // once. The total does the same further down, with `known.total` giving way to `totalOf`.
  const sale: Fields = details?.sale ?? known
  // A sale in the `success` tone gets no status line among the sums. `error` is marked as a loss
  // and any other tone as waiting.
  const { text, tone } = saleStatusOf(sale)
  // Surcharge and discount get a line only above zero. The goods are listed without the surcharge,
  // so its line is what links them to the total.
  const sums = sumsOf(sale)
  // A next step that is disabled counts as work in progress, unless loading failed. Then the
  // button stays disabled but does not look busy, since nothing is on its way.
  const working = !!steps.next.disabled && !error
  // Stays empty until the details are loaded, as the news is worked out from them and not from the
  // list's row.
  const news = details && lastActionNews(details)
  return (
    <>
      <section className="aside sale-column" aria-label="Venda escolhida">
        <Head
          above={[saleNumberOf(sale), whenOf(sale)].filter(Boolean).join(' • ')}
          title={String(sale.customer_name || 'Consumidor não identificado')}
          below={originOf(sale)}
        >
          <IconButton icon={X} label="Voltar ao resumo" onClick={state.close} />
        </Head>
        {error ? (
          <RequestFailed error={error} onRetry={() => state.retry(id)} />
        ) : (
          <div className="roll">
            {news && <Notice type={news.type}>{news.text}</Notice>}
            <ol aria-busy={!details || undefined}>
              {goodsAsShown(sale, details?.items ?? []).map(item => {
                // `quantity` is already text, such as `2,5`, while `price` and `total` are still
                // numbers for `moneyText`. A deleted product shows that fact in place of its unit
                // price, but keeps its total.
                const { name, quantity, price, total, gone } = itemFacts(item)
                return (
                  <li key={String(item.id ?? name)} className="line">
                    <b>{quantity}</b>
                    <span className="two">
                      {name}
                      <small>{gone ? 'Excluído do cadastro' : moneyText(price)}</small>
                    </span>
                    <b>{moneyText(total)}</b>
                  </li>
                )
              })}
            </ol>
          </div>
        )}
        <dl className="sums">
          {sums.surcharge > 0 && (
            <div>
              <dt>Acréscimo</dt>
              <dd>{moneyText(sums.surcharge)}</dd>
            </div>
          )}
          {sums.discount > 0 && (
            <div>
              <dt>Desconto</dt>
              <dd>− {moneyText(sums.discount)}</dd>
            </div>
          )}
          {details &&
            livePayments(details).map(payment => (
              <div key={payment.id}>
                <dt>{payment.method_name}</dt>
                <dd>{moneyText(payment.amount)}</dd>
              </div>
            ))}
          {tone !== 'success' && <div className={tone === 'error' ? 'loss' : 'waits'}>{text}</div>}
        </dl>
        <Keys
          label="Esta venda"
          keys={steps.others}
          onPress={key => steps.others.find(({ id }) => id === key)?.press()}
        />
      </section>
      <NextStep
        ref={corner}
        shortcut="Ctrl+Enter"
        total={details ? totalOf(details) : numberOf(known.total)}
        busy={working}
        disabled={steps.next.disabled}
        onClick={steps.next.press}
      >
        {steps.next.label}
      </NextStep>
    </>
  )
}
