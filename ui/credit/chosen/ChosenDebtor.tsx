/*
 * Shows what one customer owes and offers to receive it. The figures come from a 'credit:summary'
 * request for that customer; until it has answered, the pressed row stands in for name, contact
 * and balance. A new result of the list triggers a reload, so both sides of the screen stay in
 * step. Statements are made from here, while receiving and closing are handed back through
 * callbacks.
 */
import { ContactRound, FileText, MessageCircle, NotebookTabs, X } from 'lucide-react'
import { type Ref, useEffect, useRef } from 'react'
import { useNavigate } from 'react-router'
import { documentText } from '../../../common/documents'
import type { CreditSummary, CreditSummaryRow } from '../../../main/credit/summary/types'
import { usePapers } from '../../customers/detail/debts/PaperButtons'
import { statements } from '../../customers/detail/debts/papers'
import { phoneText } from '../../customers/list/figures'
import { HistoryRoll } from '../../customers/list/HistoryRoll'
import { isOpen } from '../../customers/list/lines'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { type KeyChoice, Keys } from '../../shell/kit/buttons/Keys'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { useScreenOpen } from '../../shell/layout/shell'
import { useRequest } from '../../shell/request'
import { balanceOf } from '../dialogs/use-debt'
import { balanceFacts, customerOf, placeOf, stateOf } from '../list/installment'
import { debtsOf } from './debts'

type Debtor = {
  customerId: number
  /** The installment that was pressed; none when a link led here. */
  row: CreditSummaryRow | undefined
  /** What the list found last: whatever changed there may have changed here. */
  news: CreditSummary | undefined
  /**
   * Passed on to the receive button, so that the owner of this panel can reach it.
   */
  corner: Ref<HTMLButtonElement>
  /** The list shows nobody else. */
  alone: boolean
  onReceive(): void
  onClose(): void
}

/** One customer with everything that he owes, and in the corner the money for all of it. */
export function ChosenDebtor({ customerId, row, news, corner, alone, onReceive, onClose }: Debtor) {
  const { data, error, reload } = useRequest('credit:summary', { customerId })
  // Starts with the news present at mounting, so the effect does not reload right beside the first
  // request.
  const known = useRef(news)
  useEffect(() => {
    // Compared by identity: a new object counts as news even with equal figures. The check also
    // stops a reload when nothing but the reload function has changed.
    if (known.current === news) return
    // Noted before reloading, so that the same news is not acted on twice.
    known.current = news
    reload()
  }, [news, reload])

  const customer = data?.customerSummary
  // The loaded total wins even when it is 0, since ?? passes over null and undefined alone; a
  // settled debt therefore does not fall back to the older balance of the row. Opened from a link,
  // with nothing loaded yet, it is undefined and the button gets 0.
  const owed = customer?.open ?? row?.credit_balance
  // Until the summary is there, HistoryRoll receives undefined and not an empty list, which keeps
  // "not known yet" apart from "owes nothing". The button back to the totals is left out when the
  // list shows just this customer.
  return (
    <>
      <section className="aside" aria-label="Cliente escolhido">
        <Head
          above="DÍVIDA CONSOLIDADA DO CLIENTE"
          title={customer?.name ?? (row ? customerOf(row) : 'Cliente selecionado')}
          below={contactOf(customer ?? row)}
        >
          {!alone && <IconButton icon={X} label="Voltar ao resumo" onClick={onClose} />}
        </Head>
        {row && <Pressed of={row} />}
        <HistoryRoll
          label="Dívidas em aberto"
          lines={data && debtsOf(data)}
          error={error}
          nothing="Nenhuma dívida em aberto"
          expected={1}
        />
        <dl className="sums">
          <Sum name="Vencido" amount={customer?.overdue} look="loss" />
          <Sum name="Fiado" amount={customer?.fiado} />
          <Sum name="Carnê" amount={customer?.booklet} />
        </dl>
        <DebtorKeys customerId={customerId} alone={alone} owes={isOpen(owed)} />
      </section>
      <NextStep
        ref={corner}
        shortcut="Ctrl+Enter"
        total={owed ?? 0}
        disabled={!isOpen(owed)}
        title="Receba qualquer valor e o PDV abate automaticamente as parcelas vencidas e mais antigas."
        onClick={onReceive}
      >
        Receber dívida
      </NextStep>
    </>
  )
}

/**
 * Takes both shapes: the summary names the field document, a list row customer_document. An empty
 * document text drops out together with its bullet, while a lacking number is said in words.
 */
const contactOf = (customer: { document?: string; customer_document?: string; whatsapp: string } | undefined): string =>
  [documentText(customer?.document ?? customer?.customer_document), phoneText(customer ?? {}) || 'Sem WhatsApp']
    .filter(Boolean)
    .join(' • ')

/** The installment whose line was pressed, and how its balance came about. */
const Pressed = ({ of: row }: { of: CreditSummaryRow }) => {
  const { text, look } = stateOf(row)
  return (
    <div className="collection">
      <dl className="bill">
        <Line
          name={
            <span>
              Parcela {placeOf(row)} • <span className={look}>{text}</span>
            </span>
          }
          hint={balanceFacts(row).join(' • ')}
          strong
        >
          {moneyText(balanceOf(row))}
        </Line>
      </dl>
    </div>
  )
}

/**
 * Where isOpen fails the result is false, which React renders as nothing, so the sum leaves no
 * empty line.
 */
const Sum = ({ name, amount, look }: { name: string; amount: number | undefined; look?: string }) =>
  isOpen(amount) && (
    <div>
      <dt>{name}</dt>
      <dd className={look}>{moneyText(amount)}</dd>
    </div>
  )

/**
 * Each id is also the channel by which the pressed key finds its paper in statements. An id that
 * matches no channel would make the key do nothing.
 */
const papers = [
  { id: 'credit:whatsapp-customer-statement', label: 'WhatsApp', icon: MessageCircle },
  { id: 'credit:print-statement', label: 'Extrato', icon: FileText },
] as const

function DebtorKeys({ customerId, alone, owes }: { customerId: number; alone: boolean; owes: boolean }) {
  const navigate = useNavigate()
  const customers = useScreenOpen('/clientes')
  const { making, make } = usePapers()
  // The two ids that lead to another screen are dealt with first; what remains is looked up as a
  // paper.
  const press = (id: string) => {
    if (id === 'installments') return navigate(`/fiados?customer=${customerId}`)
    if (id === 'customer') return navigate(`/clientes?detail=${customerId}`)
    const paper = statements(customerId).find(({ channel }) => channel === id)
    if (paper) make(paper)
  }
  // While one paper is being made both paper keys are disabled, as they are when nothing is owed.
  // Keys that do not apply stand here as false and are filtered out before rendering.
  const keys: (KeyChoice | false)[] = [
    ...papers.map(paper => ({ ...paper, disabled: !!making || !owes })),
    !alone && { id: 'installments', label: 'Parcelas', icon: NotebookTabs },
    customers && { id: 'customer', label: 'Detalhes', icon: ContactRound },
  ]
  return <Keys label="Este cliente" keys={keys.filter(key => key !== false)} onPress={press} />
}
