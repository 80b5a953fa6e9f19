/*
 * Shows the customer picked in the list: the next payment with its badges, open debts or last
 * purchases, a few sums, and keys to reach them. Most figures come from the row of the list and
 * are there at once; the history is asked from the main process and arrives later. The keys just
 * call back to the parent, except the statement, which is made here through usePapers.
 */
import { FileText, Mail, MessageCircle, Pencil, ReceiptText, X } from 'lucide-react'
import { useEffect, useState } from 'react'
import { numberOf, textOf } from '../../../common/fields'
import { allAsMade } from '../../../common/reports/holds'
import type { CustomerDetail } from '../../../main/customers/detail/types'
import type { CustomerListRow } from '../../../main/customers/list/types'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { Button } from '../../shell/kit/buttons/Button'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { type KeyChoice, Keys } from '../../shell/kit/buttons/Keys'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { Tag } from '../../shell/kit/figures/Tag'
import { useScreenOpen } from '../../shell/layout/shell'
import { DataBoundary } from '../DataBoundary'
import { usePapers } from '../detail/debts/PaperButtons'
import { statements } from '../detail/debts/papers'
import { normalizeCustomerDetail } from '../detail/normalize'
import {
  badgesOf,
  collectionStatus,
  containersText,
  identityOf,
  nameOf,
  nextPayment,
  paymentDetails,
  phoneOf,
  phoneText,
  purchaseAge,
} from './figures'
import { EmptyRoll, HistoryRoll } from './HistoryRoll'
import { lastPurchases, openDebts } from './lines'

/** The customer who was pressed in the list: what they owe and since when, and how to reach them. */
export function ChosenCustomer({
  customer,
  onEdit,
  onDetail,
  onClose,
  onWhatsApp,
  onEmail,
}: {
  customer: CustomerListRow
  onEdit(): void
  onDetail(): void
  onClose(): void
  onWhatsApp(): void
  onEmail(): void
}) {
  // Asked for here and handed to DataBoundary, so a failure to draw the history is met by a
  // sentence in its place while the sums and keys around it stay.
  const history = useHistory(customer)
  const papers = usePapers()
  const owes = numberOf(customer.debt_open) > 0
  // False without a debt, undefined when the papers have no such channel; either way the key for
  // the statement is left out.
  const statement = owes && statements(customer.id).find(({ channel }) => channel === 'credit:pdf-statement')
  // Found by the id of a key, so the ids here and in keys have to match. An id without an entry
  // does nothing.
  const press: Record<string, () => void> = {
    whatsapp: onWhatsApp,
    email: onEmail,
    statement: () => statement && papers.make(statement),
    detail: onDetail,
  }
  // Entries that don't apply are false and are filtered out before drawing. A customer without
  // e-mail and debt keeps just the WhatsApp key, and that one is disabled when there is no phone.
  const keys: (KeyChoice | false)[] = [
    { id: 'whatsapp', label: 'WhatsApp', icon: MessageCircle, disabled: !phoneOf(customer) },
    textOf(customer.email) !== '' && { id: 'email', label: 'E-mail', icon: Mail },
    !!statement && { id: 'statement', label: 'Extrato', icon: FileText, disabled: !!papers.making },
    // Else the corner leads there.
    owes && { id: 'detail', label: 'Detalhes', icon: ReceiptText },
  ]
  const count = numberOf(customer.purchase_count_calc)
  return (
    <section className="aside" aria-label="Cliente escolhido">
      <Head
        above={identityOf(customer)}
        title={nameOf(customer)}
        below={[phoneText(customer), `${count} ${count === 1 ? 'compra' : 'compras'}`].filter(Boolean).join(' • ')}
      >
        <span className="tools">
          <IconButton icon={Pencil} label="Editar cliente" onClick={onEdit} />
          <IconButton icon={X} label="Voltar ao resumo" onClick={onClose} />
        </span>
      </Head>
      <Collection of={customer} onDetail={onDetail} />
      <DataBoundary
        route="/clientes"
        of={history}
        instead={() => <EmptyRoll>Não foi possível mostrar o histórico deste cliente.</EmptyRoll>}
      >
        <Lines {...history} />
      </DataBoundary>
      <Sums of={customer} />
      <Keys label="Este cliente" keys={keys.filter(key => key !== false)} onPress={id => press[id]?.()} />
    </section>
  )
}

/**
 * Without detail and with an empty error, the answer is still on its way.
 */
type History = { detail?: CustomerDetail; error: string }

/** Asked again whenever the line of the list has changed. */
function useHistory(customer: CustomerListRow): History {
  // Each answer replaces the whole object: a good one clears an earlier error, and a failure drops
  // the earlier detail.
  const [history, setHistory] = useState<History>({ error: '' })
  useEffect(() => {
    // Belongs to this one request. When somebody picks A and then B, a slow answer for A finds it
    // false and can't take the place of B's history.
    let wanted = true
    rendererApi.invoke('customer:detail', { id: customer.id }).then(
      answer => wanted && setHistory({ detail: normalizeCustomerDetail(answer, customer), error: '' }),
      failure => wanted && setHistory({ error: errorMessage(failure) }),
    )
    return () => {
      wanted = false
    }
  }, [customer])
  // The effect hangs on the row object itself, so a reloaded list that brings a new object for the
  // same customer asks again, even with the same id.
  return history
}

/** What is to be paid next, and what is urgent about it. */
function Collection({ of: customer, onDetail }: { of: CustomerListRow; onDetail(): void }) {
  const returns = useScreenOpen('/devolucoes')
  const next = nextPayment(customer)
  // The text of a badge is also its key when drawn, so two badges of one customer must not read
  // the same.
  const badges = badgesOf(customer)
  const containers = containersText(customer)
  // With no payment ahead and no badge there is no box at all, not even an empty one.
  if (!next && !badges.length) return null
  return (
    <div className="collection">
      {badges.length > 0 && (
        <p className="tags">
          {badges.map(({ text, late }) => (
            <Tag key={text} type={late ? 'error' : undefined}>
              {text}
            </Tag>
          ))}
        </p>
      )}
      {next && (
        <dl className="bill">
          <Line name={paymentDetails(customer).join(' • ')} hint={collectionStatus(customer)} strong>
            {next.amount}
          </Line>
        </dl>
      )}
      {containers && returns && (
        <a className="btn ghost" href={`#/devolucoes?customer=${customer.id}`}>
          {containers}
        </a>
      )}
      {/* There they can be given back, too: whoever may allow it types a PIN. */}
      {containers && !returns && (
        <Button look="ghost" onClick={onDetail}>
          {containers}
        </Button>
      )}
    </div>
  )
}

/** All that is owed, or what was bought lately. */
function Lines({ detail, error }: History) {
  // Undefined until the detail is there, and the roll then gets no lines at all, which differs
  // from an empty list. Once loaded, an empty list of debts makes way for the last purchases, and
  // the label follows the same test.
  const debts = detail && openDebts(detail)
  return (
    <HistoryRoll
      label={debts?.length ? 'Dívidas em aberto' : 'Últimas compras'}
      lines={detail && (debts?.length ? debts : lastPurchases(detail))}
      error={error}
      nothing="Sem compras registradas"
      expected={3}
    />
  )
}

/**
 * Reads the row of the list, not the detail, so the sums stand even while the history loads or has
 * failed.
 */
function Sums({ of: customer }: { of: CustomerListRow }) {
  const debt = numberOf(customer.debt_open)
  const late = numberOf(customer.debt_overdue)
  const credit = numberOf(customer.store_credit_balance)
  const limit = numberOf(customer.credit_limit)
  // Name, amount, class for the look and a title to hover over; sums that don't apply are false
  // and drop out. With a debt of 150, 50 of it late, and a limit of 500, this shows 50 late and
  // 350 free. A debt of 600 leaves 0 free instead of -100. The total bought appears when nothing
  // is owed.
  const sums = [
    late > 0 && ['Atrasado', late, 'loss'],
    credit > 0 && ['Crédito', credit],
    limit > 0 && ['Limite livre', Math.max(0, limit - debt)],
    debt <= 0 && ['Total comprado', customer.total_spent_calc, undefined, allAsMade],
  ].filter(sum => sum !== false) as [string, number, string?, string?][]
  return (
    <dl className="sums" title={purchaseAge(customer)}>
      {sums.map(([name, amount, look, holds]) => (
        <div key={name} title={holds}>
          <dt>{name}</dt>
          <dd className={look}>{moneyText(amount)}</dd>
        </div>
      ))}
    </dl>
  )
}
