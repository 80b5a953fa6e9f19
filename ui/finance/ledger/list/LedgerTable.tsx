/*
 * Draws one page of ledger entries as a table and reports ticks, choices and presses to its
 * caller. The rows, the shop's day and the loading state come from the LedgerList, the ticks from
 * MarkedEntries, so nothing is kept here. The cells take their words and balances from ../entry,
 * which keeps them the same as elsewhere. With alone set only a class is added; the columns handed
 * to Table stay the same.
 */
import type { ReactNode } from 'react'
import type { LedgerEntry } from '../../../../common/finance/ledger'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { type Column, Table } from '../../../shell/kit/lists/Table'
import { formatIsoDate } from '../../../shell/words/dates'
import { balanceOf, entryFacts, entryName, partyName, stateOf } from '../entry'
import type { LedgerList } from './use-ledger-list'
import type { MarkedEntries } from './use-marked-entries'

/**
 * Built anew on each render because the word and look under the due date depend on today. That is
 * an empty string until the business clock has answered, and no date sorts before an empty string,
 * so nothing looks late until then.
 */
const columnsOn = (today: string): Column<LedgerEntry>[] => [
  {
    key: 'entry',
    label: 'Conta / parcela',
    like: 'Uma conta com o seu nome',
    cell: entry => (
      <span className="two" title={entryName(entry)}>
        <span>{entryName(entry)}</span>
        <small className="quiet of-whom">{partyName(entry)}</small>
        <small className="quiet">{entryFacts(entry)}</small>
      </span>
    ),
  },
  {
    key: 'party',
    label: 'Cliente / fornecedor',
    like: 'O nome de alguém',
    cell: entry => (
      <span className="two" title={partyName(entry)}>
        <span>{partyName(entry)}</span>
      </span>
    ),
  },
  {
    key: 'due',
    label: 'Vencimento',
    like: '00/00/0000',
    cell: entry => {
      // An unpaid entry due on the 9th looks like a loss once today is the 10th; on the 9th itself
      // it still waits. Paid and cancelled entries keep their look whatever the day.
      const { text, look } = stateOf(entry, today)
      return (
        <span className="two">
          {formatIsoDate(entry.due_date)}
          <small className={look}>{text}</small>
        </span>
      )
    },
  },
  {
    key: 'total',
    label: 'Total',
    number: true,
    // The comparison matters: paid_amount alone before && would make React print a bare 0 for
    // entries without payments.
    cell: ({ amount, paid_amount }) => (
      <span className="two">
        {moneyText(amount)}
        {paid_amount > 0 && <small className="quiet">pago {moneyText(paid_amount)}</small>}
      </span>
    ),
  },
  {
    key: 'balance',
    label: 'Saldo',
    number: true,
    cell: entry => {
      // A cancelled entry comes to 0 here, so it gets the quiet zero although its full amount
      // still stands under Total.
      const balance = balanceOf(entry)
      return balance ? <b>{moneyText(balance)}</b> : <span className="quiet">{moneyText(0)}</span>
    },
  },
]

/** A line for each bill, the next due one first, what is left of it at the right. */
export const LedgerTable = ({
  list,
  marked,
  alone,
  chosen,
  onChoose,
  onOpen,
  empty,
}: {
  list: LedgerList
  marked: MarkedEntries
  /** All bills are of one person, whose name stands elsewhere. */
  alone?: boolean
  /** The entry in the column beside the list. */
  chosen?: number
  onChoose?(entry: LedgerEntry): void
  /** Everything about one of them. */
  onOpen(entry: LedgerEntry): void
  empty: ReactNode
}) => (
  <div className={alone ? 'rows fixed ledger alone' : 'rows fixed ledger'} aria-busy={list.loading || undefined}>
    <Table
      columns={columnsOn(list.today)}
      rows={list.rows}
      rowKey={({ id }) => id}
      rowName={({ id }) => `conta ${id}`}
      allName="Selecionar página"
      current={chosen}
      onRest={onChoose}
      onOpen={onOpen}
      selected={marked.ids}
      onSelect={ids => marked.markIds(ids as Set<number>)}
      empty={empty}
    />
  </div>
)
