/*
 * Lays out everything known about one customer: a column of sections, with the profile beside it.
 * The chosen period narrows sales, receipts and returns; debts, pending containers, consumptions
 * and accounts ignore it. Whether receipts and returns appear depends on the unfiltered lists, so
 * a narrow period empties such a section without removing it. The period, both page numbers and
 * the paper in progress are held here and passed down.
 */
import { useState } from 'react'
import { numberOf } from '../../../common/fields'
import { operatorCan } from '../../../common/people/roles'
import type { CustomerDetail } from '../../../main/customers/detail/types'
import { CustomerCharges } from '../../finance/charges/CustomerCharges'
import { CustomerReceivablesPanel, type MarkedReceivables } from '../../finance/receivables/CustomerReceivablesPanel'
import { Button } from '../../shell/kit/buttons/Button'
import { Notice } from '../../shell/kit/notices/Notice'
import { useShell } from '../../shell/layout/shell'
import { Accounts } from './Accounts'
import { Consumptions } from './Consumptions'
import { Containers, ReturnHistory } from './Containers'
import { Debts } from './debts/Debts'
import { usePapers } from './debts/PaperButtons'
import { Receipts } from './debts/Receipts'
import { HistoryFilter } from './HistoryFilter'
import { Profile } from './Profile'
import { Purchases } from './Purchases'
import { wholeHistory, within } from './period'

/**
 * Serves as the starting state and as the value to go back to. Page changes build a new object, so
 * this one keeps its ones.
 */
const firstPages = { purchases: 1, payments: 1 }

/** What there is comes first; what there is nothing of is said in one quiet line at the end. */
export function WholeCustomer({
  detail,
  onRetry,
  refresh,
  onMarked,
  onEdit,
  onDelete,
}: {
  detail: CustomerDetail
  onRetry(): void
  /**
   * Passed on to the pending containers, the only section here that gets it.
   */
  refresh(): Promise<unknown>
  /** Bills were ticked, to be received or changed together. */
  onMarked(marked: MarkedReceivables | undefined): void
  onEdit(tab?: string): void
  onDelete(): void
}) {
  const { operator } = useShell('operator')
  // Decides on the two finance panels, charges and receivables; the other sections do not consult
  // it.
  const mayRead = operatorCan(operator, 'finance')
  // Called once for Debts, Receipts and Profile together. With a call in each of them, they would
  // not see each other's paper in progress and could start several at a time.
  const papers = usePapers()
  const [history, setHistory] = useState(wholeHistory)
  // Both page numbers share one object, so each onPage spreads the current one to keep the other
  // list where it is.
  const [pages, setPages] = useState(firstPages)
  const { customer, consumptions, receivables, debts } = detail

  // A sale belongs to its business date; the time of creation counts only when that is empty.
  // Receipts follow the same pattern with payment_date.
  const sales = within(detail.sales, ({ business_date, created_at }) => business_date || created_at, history)
  const receipts = within(detail.creditPayments, ({ payment_date, created_at }) => payment_date || created_at, history)
  const returns = within(detail.productReturns, ({ created_at }) => created_at, history)
  // A container that came back in part is still pending, so both statuses are kept.
  const pending = detail.returnables.filter(({ status }) => status === 'pending' || status === 'partial')
  // A part that could not be read is not a part without anything in it.
  const nothing = !detail.partial && [
    !pending.length && 'Nenhum vasilhame pendente para este cliente.',
    // An account alone is owed, too.
    !detail.debts.length && !numberOf(detail.debtTotals.open) && 'Nenhuma dívida vinculada.',
    !consumptions.length && 'Nenhum consumo vinculado a este cliente.',
    !receivables.length && 'Nenhuma conta vinculada.',
  ]

  // Most sections are left out when they have nothing. Purchases stays for a customer who was read
  // completely, showing its own empty state, but after a partial read it needs at least one sale.
  return (
    <>
      <div className="work">
        {detail.partial && (
          <Notice type="warning">
            <b>Cliente aberto com os dados disponíveis</b>
            <br />
            Uma parte antiga do histórico precisa ser sincronizada ou reparada, mas o PDV não fechará esta tela nem
            voltará ao caixa.{' '}
            <Button look="ghost" onClick={onRetry}>
              Tentar novamente
            </Button>
          </Notice>
        )}
        <HistoryFilter
          history={history}
          purchases={sales.length}
          payments={receipts.length}
          onChange={history => {
            // Both setters run in one handler, so React draws the new period and the first pages
            // together. The reset is needed because pageOf only corrects a page past the end: page
            // 3 of a longer list would remain page 3.
            setHistory(history)
            setPages(firstPages)
          }}
        />
        {pending.length > 0 && <Containers pending={pending} customerId={customer.id} refresh={refresh} />}
        {detail.productReturns.length > 0 && <ReturnHistory returns={returns} />}
        {detail.debts.length > 0 && <Debts detail={detail} papers={papers} />}
        {detail.creditPayments.length > 0 && (
          <Receipts
            receipts={receipts}
            papers={papers}
            page={pages.payments}
            onPage={payments => setPages({ ...pages, payments })}
          />
        )}
        {consumptions.length > 0 && <Consumptions consumptions={consumptions} />}
        {(detail.sales.length > 0 || !detail.partial) && (
          <Purchases sales={sales} page={pages.purchases} onPage={purchases => setPages({ ...pages, purchases })} />
        )}
        {mayRead && debts.some(({ booklet_enabled }) => numberOf(booklet_enabled) === 1) && (
          <CustomerCharges customerId={customer.id} />
        )}
        {mayRead && debts.length + receivables.length > 0 && (
          <CustomerReceivablesPanel customerId={customer.id} allAccounts onMarked={onMarked} />
        )}
        {receivables.length > 0 && <Accounts accounts={receivables} />}
        {nothing && <p className="quiet">{nothing.filter(Boolean).join(' ')}</p>}
      </div>
      <Profile detail={detail} papers={papers} onEdit={onEdit} onDelete={onDelete} />
    </>
  )
}
