import { textOf } from '../../../common/fields'
import type { CustomerDetail } from '../../../main/customers/detail/types'
import { moment } from '../../access/team/people/moment'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { Tag } from '../../shell/kit/figures/Tag'
import { formatQuantity3 } from '../../shell/words/formats'

/** What the customer took without buying it. */
export const Consumptions = ({ consumptions }: { consumptions: CustomerDetail['consumptions'] }) => (
  <section>
    <Head
      above="CONSUMO INTERNO"
      title="Produtos consumidos por este cliente"
      below={`${consumptions.length} lançamento(s)`}
    />
    <ul className="entries">
      {consumptions.map(({ id, reference, consumption_at, created_by_name, items, total_cost, status }) => (
        <li key={id}>
          <span className="two">
            {textOf(reference)}
            <small className="quiet">
              {moment(consumption_at)} • autorizado por {textOf(created_by_name)}
            </small>
            <small className="quiet">
              {items
                .map(({ quantity, product_name }) => `${formatQuantity3(quantity)} × ${textOf(product_name)}`)
                .join(' • ')}
            </small>
          </span>
          {status === 'cancelled' ? <Tag type="error">Cancelado</Tag> : <Tag>Baixado</Tag>}
          <b>{moneyText(total_cost)}</b>
        </li>
      ))}
    </ul>
  </section>
)
