/*
 * Draws one page of the customer list as a table with sorting, marking and a current row. It keeps
 * no state: rows and query come from the list, marks and the chosen customer from the parent, and
 * each action goes back to one of them. Resting on a row chooses the customer for the column
 * beside it, opening one leads to everything about them. Amounts and dates are made into text by
 * the cells.
 */
import { useMemo } from 'react'
import { numberOf } from '../../../common/fields'
import type { CustomerListRow } from '../../../main/customers/list/types'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Tag } from '../../shell/kit/figures/Tag'
import { type Column, Table } from '../../shell/kit/lists/Table'
import { agoText, identityOf, nameOf, nextPayment, phoneText, purchaseAge } from './figures'
import { columnOf, sortOfColumn } from './query'
import type { CustomerList } from './use-customer-list'

/**
 * Stands outside the component, so the table gets the same array on each render. The columns for
 * purchase, name and debt can be sorted; the next payment can't.
 */
const columns: Column<CustomerListRow>[] = [
  {
    key: 'name',
    label: 'Cliente',
    sortable: true,
    like: 'Um cliente com o seu nome',
    // Identity and phone share the small line, with a dash when both are empty. Just an active of
    // exactly 0 is tagged, so a missing value doesn't make a customer inactive.
    cell: customer => (
      <span className="customer-name">
        <span className="two">
          <span title={nameOf(customer)}>{nameOf(customer)}</span>
          <small className="quiet">{identityOf(customer, phoneText(customer)) || '—'}</small>
        </span>
        {customer.active === 0 && <Tag>Inativo</Tag>}
      </span>
    ),
  },
  {
    key: 'purchase',
    label: 'Última compra',
    sortable: true,
    like: 'há 3 dias',
    // Red means that a reminder is due, not that a number of days has passed; the title tells more
    // about the purchase.
    cell: customer => (
      <span className={customer.reminder_due ? 'loss' : undefined} title={purchaseAge(customer)}>
        {agoText(customer.days_since_purchase)}
      </span>
    ),
  },
  { key: 'next', label: 'Próximo pagamento', number: true, like: '000,00', cell: customer => <Next of={customer} /> },
  {
    key: 'debt',
    label: 'Dívida',
    number: true,
    sortable: true,
    like: '000,00',
    cell: customer => <Debt of={customer} />,
  },
]

function Next({ of: customer }: { of: CustomerListRow }) {
  const next = nextPayment(customer)
  // The cell stays empty without a payment ahead, instead of showing a zero that would look like
  // an amount.
  if (!next) return null
  return (
    <span className="two">
      {next.amount}
      <small className={next.late ? 'loss' : 'quiet'}>{next.note}</small>
    </span>
  )
}

/** What somebody owes, or has left with the shop. */
function Debt({ of: customer }: { of: CustomerListRow }) {
  const credit = numberOf(customer.store_credit_balance)
  // Debt and credit can stand together. A debt of 80 with a credit of 20 shows both, a credit of
  // 20 alone shows just the small line, and a quiet zero appears when there is neither.
  const debt = numberOf(customer.debt_open)
  return (
    <span className="two">
      {debt > 0 ? <b>{moneyText(debt)}</b> : !credit && <span className="quiet">{moneyText(0)}</span>}
      {credit > 0 && <small className="quiet">{moneyText(credit)} de crédito</small>}
    </span>
  )
}

/** A line for each customer, what they owe at the right. */
export function CustomerTable({
  list,
  selected,
  onSelect,
  chosen,
  onChoose,
  onOpen,
}: {
  list: CustomerList
  /**
   * Holds customer ids, as rowKey gives them; that is what makes the cast to numbers in onSelect
   * hold.
   */
  selected: ReadonlySet<number>
  onSelect(selected: Set<number>): void
  /** The customer in the column beside the list. */
  chosen: number
  onChoose(customer: CustomerListRow): void
  /** Everything about one of them. */
  onOpen(customer: CustomerListRow): void
}) {
  const { query, ask, loading } = list
  // The query keeps its sort in a form of its own. columnOf turns it into what the table marks,
  // and sortOfColumn turns a pressed heading back, given the present sort as well so that the new
  // one can depend on it.
  const sort = useMemo(() => columnOf(query.sort), [query.sort])
  return (
    <div className="rows fixed customers" aria-busy={loading || undefined}>
      <Table
        columns={columns}
        rows={list.rows}
        rowKey={(customer: CustomerListRow) => customer.id}
        rowName={nameOf}
        allName="Selecionar esta página"
        current={chosen}
        onRest={onChoose}
        onOpen={onOpen}
        selected={selected}
        onSelect={keys => onSelect(keys as Set<number>)}
        sort={sort}
        onSort={({ key }) => ask({ sort: sortOfColumn(key, query.sort) })}
      />
    </div>
  )
}
