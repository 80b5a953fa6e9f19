/*
 * Shows the ledger summed up by party, one line for each group in the list's answer. It draws from
 * the same LedgerList as the table of entries, so filters and loading are shared. What a press
 * does is decided by onOpen.
 */
import type { LedgerGroup } from '../../../../common/finance/ledger'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { type Column, Table } from '../../../shell/kit/lists/Table'
import { formatIsoDate } from '../../../shell/words/dates'
import type { LedgerList } from './use-ledger-list'

const columns: Column<LedgerGroup>[] = [
  {
    key: 'name',
    label: 'Cliente / fornecedor',
    like: 'O nome de alguém',
    // Without a customer or supplier id the group rests on its name alone. There is then nothing
    // to narrow the list by, and openGroup in useLedger shows the group's first entry instead.
    cell: ({ party_name, customer_id, supplier_id }) => (
      <span className="two">
        <span>{party_name}</span>
        {!customer_id && !supplier_id && <small className="quiet">Sem vínculo confirmado</small>}
      </span>
    ),
  },
  { key: 'count', label: 'Contas', number: true, cell: ({ count }) => count },
  { key: 'next', label: 'Próximo vencimento', cell: ({ next_due }) => formatIsoDate(next_due) },
  {
    key: 'total',
    label: 'Total',
    number: true,
    cell: ({ total, paid }) => (
      <span className="two">
        {moneyText(total)}
        {paid > 0 && <small className="quiet">pago {moneyText(paid)}</small>}
      </span>
    ),
  },
  { key: 'balance', label: 'Saldo', number: true, cell: ({ remaining }) => <b>{moneyText(remaining)}</b> },
]

/** Who owes the shop, or whom it owes, the most of all first. A press shows their bills and ticks them. */
export const PeopleTable = ({ list, onOpen }: { list: LedgerList; onOpen(group: LedgerGroup): void }) => {
  // Undefined until the first answer has come, and then the note below stays away too. The note
  // appears at exactly 500 groups, so that number has to match the most the answer can hold.
  const groups = list.found?.groups
  return (
    <div className="rows fixed ledger people" aria-busy={list.loading || undefined}>
      <Table columns={columns} rows={groups} rowKey={({ party_key }) => party_key} onOpen={onOpen} />
      {groups?.length === 500 && <p className="quiet">Mostrando até 500 grupos. Use a busca para refinar.</p>}
    </div>
  )
}
