import { type Fields, numberOf, textOf } from '../../../common/fields'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Figure } from '../../shell/kit/figures/Figure'
import { orderChannelLabel } from '../../shell/words/orders/labels'

const reais = (cents: unknown) => moneyText(numberOf(cents) / 100)

/** What each channel has brought in the chosen days. */
export const ChannelTotals = ({ channels }: { channels: readonly Fields[] }) => (
  <section className="delivery-totals" aria-label="Totais por canal">
    <div className="figures">
      {channels.map(({ channel, ordered_cents, orders_count, paid_cents, cancelled_count, refunded_cents }) => (
        <Figure
          key={textOf(channel)}
          name={orderChannelLabel({ order_source: channel })}
          hint={
            <>
              {numberOf(orders_count)} pedido(s) no período
              <br />
              Pago em pedidos válidos {reais(paid_cents)}
              <br />
              Cancelados / recusados {numberOf(cancelled_count)}
              <br />
              Reembolsados {reais(refunded_cents)}
            </>
          }
        >
          {reais(ordered_cents)}
        </Figure>
      ))}
    </div>
    <small className="quiet">
      Totais por data de criação do pedido, em todo o período selecionado. Pedidos cancelados, recusados, falhos e
      reembolsados ficam fora do valor de pedidos válidos. Valores brutos; taxas de plataforma, repasses e lucro não
      estão incluídos. A busca e a situação filtram a lista abaixo.
    </small>
  </section>
)
