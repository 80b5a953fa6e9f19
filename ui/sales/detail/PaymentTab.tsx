/*
 * Shows the payments that stand, their totals and the way to correct them. `livePayments` picks
 * the rows, `paymentLines` words each of them, and `sum` adds them up for the figures. Whether the
 * payment can be changed from here is one answer of `kind`, which the button, the notice for
 * remote sales and the text for missing details all follow. Credit is only pointed to: `onCredit`
 * leads to the tab that handles it.
 */
import { numberOf, textOf } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import type { SaleDetailAnswer } from '../../../main/sales-history/detail'
import { Button } from '../../shell/kit/buttons/Button'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Figure } from '../../shell/kit/figures/Figure'
import { Head } from '../../shell/kit/figures/Head'
import { Notice } from '../../shell/kit/notices/Notice'
import { SalePaperActions } from '../actions/paper/SalePaperActions'
import { debtFacts, type kindOf, livePayments, paymentLines } from './facts'
import { lastActionNews } from './last-action'
import type { SaleDialogs } from './use-sale-dialogs'

/** How the sale was paid. */
export function PaymentTab({
  details,
  kind,
  dialogs,
  onCredit,
}: {
  details: SaleDetailAnswer
  kind: ReturnType<typeof kindOf>
  dialogs: SaleDialogs
  onCredit(): void
}) {
  const { sale, credit } = details
  // Cancelled payments are dropped here, so neither the list nor the figures count them. If none
  // is left, the tab falls back on the method written on the sale.
  const payments = livePayments(details)
  const debt = debtFacts(details)
  const news = lastActionNews(details)
  // Empty where the payment can be corrected here. Otherwise it is the reason itself, which a
  // remote sale shows in its warning.
  const obstacle = kind.obstacle('correct payment')
  // Adds one value of each standing payment and rounds once, at the end: 0.1 and 0.2 add up to
  // 0.30000000000000004 in floating point, and that tail must not reach the text.
  const sum = (of: (payment: (typeof payments)[number]) => unknown) =>
    moneyText(roundCurrency(payments.reduce((total, payment) => total + numberOf(of(payment)), 0)))
  // With credit, the credit's own total counts. Without it, only approved payments do, by what was
  // handed over: an approved 50 paid with 60 and a pending 30 give 60 here, but 80 under `TOTAL
  // DISTRIBUÍDO`. The `??` keeps a received amount of 0 as 0 and uses `amount` only where none was
  // recorded.
  const received = credit
    ? moneyText(credit.receivedTotal)
    : sum(({ status, received_amount, amount }) => (status === 'approved' ? (received_amount ?? amount) : 0))
  return (
    <>
      <Head above="RECEBIMENTO" title="Formas de pagamento">
        {!obstacle && <Button onClick={() => dialogs.show('payment')}>Alterar pagamento</Button>}
      </Head>
      {kind.isRemote &&
        (!obstacle ? (
          <Notice type="info">
            <b>Host autorizado a corrigir este pagamento</b>
            <br />
            Use Alterar pagamento e confirme com o PIN. A alteração será enviada ao computador que realizou a venda.
          </Notice>
        ) : (
          <Notice type="warning">
            <b>Venda protegida no caixa de origem</b>
            <br />
            {obstacle}
          </Notice>
        ))}
      {news && <Notice type={news.type}>{news.text}</Notice>}
      {payments.length > 0 ? (
        <>
          <ul className="bill">
            {payments.map(payment => {
              // The sale is passed along for its `payment_method`, which names a payment that has
              // no method name. The hints serve as their own keys, so the texts of one payment
              // must differ from each other.
              const { name, hints, amount } = paymentLines(payment, sale)
              return (
                <li key={payment.id}>
                  <span className="two">
                    {name}
                    {hints.map(hint => (
                      <small key={hint}>{hint}</small>
                    ))}
                  </span>
                  <b>{moneyText(amount)}</b>
                </li>
              )
            })}
          </ul>
          <div className="figures">
            <Figure name="FORMAS USADAS">{payments.length}</Figure>
            <Figure name="TOTAL DISTRIBUÍDO">{sum(({ amount }) => amount)}</Figure>
            <Figure name="RECEBIDO">{received}</Figure>
            <Figure name="TROCO">{sum(({ change_amount }) => change_amount)}</Figure>
          </div>
        </>
      ) : (
        <p>
          <b>Pagamento sem detalhamento</b>
          <br />
          Método registrado: {textOf(sale.payment_method) || 'não informado'}.
          {!obstacle
            ? ' Use “Alterar pagamento” com PIN para corrigir.'
            : ' Consulte o caixa de origem ou o Host administrador.'}
        </p>
      )}
      {debt && (
        <Button look="ghost" onClick={onCredit}>
          Ver {debt.name.toLowerCase()} e recebimentos
        </Button>
      )}
      {!kind.isOnline && !kind.isRemote && (
        <div className="sale-actions">
          <SalePaperActions details={details} />
        </div>
      )}
    </>
  )
}
