import type { CreditState } from '../../../../main/sales-history/details'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { Figure } from '../../../shell/kit/figures/Figure'
import { Tag } from '../../../shell/kit/figures/Tag'
import { type Column, Table } from '../../../shell/kit/lists/Table'
import { chargeFacts, installmentFacts } from './installments'

type Installment = ReturnType<typeof installmentFacts>

const columns: Column<Installment>[] = [
  {
    key: 'name',
    label: 'Parcela / vencimento',
    cell: ({ name, due }) => (
      <span className="two">
        {name}
        <small className="quiet">{due}</small>
      </span>
    ),
  },
  { key: 'amount', label: 'Valor', number: true, cell: ({ amount }) => moneyText(amount) },
  { key: 'paid', label: 'Recebido', number: true, cell: ({ paid }) => moneyText(paid) },
  { key: 'state', label: 'Situação', cell: ({ state }) => <Tag type={state.type}>{state.text}</Tag> },
]

/** A debt in its installments, and how much of it has come in. */
export function SaleInstallments503({ credit }: { credit: CreditState }) {
  const { total, received, open } = chargeFacts(credit)
  return (
    <>
      <div className="figures three">
        <Figure name="Total da cobrança">{moneyText(total)}</Figure>
        <Figure name="Recebido">{moneyText(received)}</Figure>
        <Figure name="Saldo a receber">{moneyText(open)}</Figure>
      </div>
      {credit.installmentsList.length > 0 ? (
        <Table columns={columns} rows={credit.installmentsList.map(installmentFacts)} rowKey={({ name }) => name} />
      ) : (
        <p className="quiet">As parcelas e os recebimentos aparecem aqui quando estiverem disponíveis.</p>
      )}
    </>
  )
}
