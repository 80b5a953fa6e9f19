/*
 * Lists what a customer has paid off, page by page, each receipt with its papers, its amount and a
 * link to the sale if one is known. The caller filters by period and keeps the page number, which
 * pageOf brings back within the list before Pager and the entries use it.
 */
import { textOf } from '../../../../common/fields'
import type { CustomerReceipt } from '../../../../main/customers/detail/types'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { Head } from '../../../shell/kit/figures/Head'
import { Pager, pageOf } from '../Pager'
import { PaperButtons, type Papers } from './PaperButtons'
import { receiptPapers } from './papers'
import { receiptAmount, receiptLines } from './texts'

/**
 * Seventeen receipts make three pages, the last with one entry.
 */
const perPage = 8

/** What the customer paid of what they owed. */
export function Receipts({
  receipts,
  papers,
  page: wanted,
  onPage,
}: {
  /** Of the chosen period. */
  receipts: readonly CustomerReceipt[]
  papers: Papers
  page: number
  onPage(page: number): void
}) {
  // An empty list still counts as page 1 of 1, so the sentence for no payments shows and Pager
  // draws nothing.
  const { page, pages, entries } = pageOf(receipts, wanted, perPage)
  return (
    <section>
      <Head title="Pagamentos da dívida" />
      {entries.length ? (
        <ul className="entries">
          {entries.map(receipt => (
            <OneReceipt key={receipt.id} receipt={receipt} papers={papers} />
          ))}
        </ul>
      ) : (
        <p className="quiet">Nenhum pagamento no período escolhido.</p>
      )}
      <Pager name="Pagamentos" page={page} pages={pages} onPage={onPage} />
    </section>
  )
}

function OneReceipt({ receipt, papers }: { receipt: CustomerReceipt; papers: Papers }) {
  const [first, second] = receiptLines(receipt)
  // A missing id becomes NaN and null becomes 0. Neither is above 0, so the link to the sale is
  // left out.
  const sale = Number(receipt.posted_sale_id)
  return (
    <li>
      <span className="two">
        {textOf(receipt.payment_group) || textOf(receipt.receipt_number)}
        <small className="quiet">{first}</small>
        <small className="quiet">{second}</small>
      </span>
      <PaperButtons of={receiptPapers(receipt)} by={papers} />
      {sale > 0 && (
        <a className="btn ghost" href={`#/vendas?sale=${sale}`}>
          Abrir cupom
        </a>
      )}
      <b>{moneyText(receiptAmount(receipt))}</b>
    </li>
  )
}
