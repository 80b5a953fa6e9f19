/*
 * Shows what `debtFacts` works out from the sale's credit: its name, status, title and open
 * amount, with `SaleCreditSection` below. Its own buttons change nothing, they only ask `dialogs`
 * to show a dialog by name, and the one for slips is there just when the debt's name is `Boleto`.
 */
import type { SaleDetailAnswer } from '../../../main/sales-history/detail'
import { Button } from '../../shell/kit/buttons/Button'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { Tag } from '../../shell/kit/figures/Tag'
import { SaleCreditSection } from '../actions/credit/SaleCreditSection'
import { debtFacts } from './facts'
import type { SaleDialogs } from './use-sale-dialogs'

/** What the customer still owes for the sale. */
export function CreditTab({ details, dialogs }: { details: SaleDetailAnswer; dialogs: SaleDialogs }) {
  const debt = debtFacts(details)
  // A sale without credit gives no debt, and the tab stays blank. `SaleDetailPanel` shows the
  // items instead in that case.
  if (!debt) return null
  // `Cancelado` keeps its key with no tone, so that `debt.status` can index the table with each of
  // its three values.
  const tone = { Pago: 'success', Cancelado: undefined, 'A receber': 'warning' } as const
  return (
    <>
      <Head above="COBRANÇA DA VENDA" title={debt.name}>
        <span className="sale-actions">
          <Tag type={tone[debt.status]}>{debt.status}</Tag>
          {debt.name === 'Boleto' && <Button onClick={() => dialogs.show('slips')}>Ver boleto · PDF e WhatsApp</Button>}
          <Button onClick={() => dialogs.show('credit')}>Gerenciar recebimento</Button>
        </span>
      </Head>
      <ul className="bill">
        <li>
          <span className="two">
            {debt.title}
            <small>{debt.text}</small>
          </span>
          <b>{moneyText(debt.open)}</b>
        </li>
      </ul>
      <SaleCreditSection details={details} />
    </>
  )
}
