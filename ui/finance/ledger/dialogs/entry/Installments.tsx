import type { LedgerDetail, LedgerEntry } from '../../../../../common/finance/ledger'
import { moneyText } from '../../../../shell/kit/fields/money-text'
import { Head } from '../../../../shell/kit/figures/Head'
import { type Column, Table } from '../../../../shell/kit/lists/Table'
import { formatIsoDate } from '../../../../shell/words/dates'
import { balanceOf, placeOf, stateOf } from '../../entry'

/** All entries of the same debt or series. */
export function Installments({
  of: { related, account },
  today,
  onOpen,
}: {
  of: LedgerDetail
  today: string
  onOpen(id: number): void
}) {
  const columns: Column<LedgerEntry>[] = [
    { key: 'place', label: 'Parcela', cell: placeOf },
    {
      key: 'due',
      label: 'Vencimento',
      cell: entry => {
        const { text, look } = stateOf(entry, today)
        return (
          <>
            {formatIsoDate(entry.due_date)} <small className={look}>{text}</small>
          </>
        )
      },
    },
    { key: 'total', label: 'Total', number: true, cell: ({ amount }) => moneyText(amount) },
    { key: 'paid', label: 'Pago', number: true, cell: ({ paid_amount }) => moneyText(paid_amount) },
    { key: 'balance', label: 'Saldo', number: true, cell: entry => <b>{moneyText(balanceOf(entry))}</b> },
  ]
  return (
    <section>
      <Head title="Parcelas deste lançamento" />
      <Table
        columns={columns}
        rows={related}
        rowKey={({ id }) => id}
        current={account.id}
        onOpen={({ id }) => id !== account.id && onOpen(id)}
      />
    </section>
  )
}
