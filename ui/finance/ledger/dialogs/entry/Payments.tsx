import type { EntryPayment, LedgerDetail } from '../../../../../common/finance/ledger'
import { currency, roundCurrency } from '../../../../../common/money'
import { FinancialReceiptActions } from '../../../../credit/dialogs/FinancialReceiptActions'
import { receiptPapers } from '../../../../credit/receipt/papers'
import { PaperButtons, usePapers } from '../../../../customers/detail/debts/PaperButtons'
import { Fold } from '../../../../customers/detail/Fold'
import { moneyText } from '../../../../shell/kit/fields/money-text'
import { Head } from '../../../../shell/kit/figures/Head'
import { Notice } from '../../../../shell/kit/notices/Notice'
import { formatIsoDate } from '../../../../shell/words/dates'

/** What was paid and given back, each payment with its receipt. */
export function Payments({ of: { account, payments, ledgerRecorded } }: { of: LedgerDetail }) {
  const unrecorded = roundCurrency(account.paid_amount - ledgerRecorded)
  return (
    <section>
      <Head title="Histórico de pagamentos e estornos" />
      <Notice type="warning">
        {Math.abs(unrecorded) > 0.009 &&
          `O valor pago inclui saldo histórico importado sem recibo individual: ${currency(unrecorded)}.`}
      </Notice>
      {!payments.length && <p className="quiet">Nenhum pagamento individual registrado.</p>}
      <div>
        {payments.map(payment =>
          payment.amount > 0 ? (
            <Fold key={payment.id} {...lineOf(payment)}>
              {account.credit_installment_id ? (
                <CreditReceipt paymentId={payment.id} />
              ) : (
                <FinancialReceiptActions receiptRef={{ kind: 'account', id: payment.id }} />
              )}
            </Fold>
          ) : (
            <GivenBack key={payment.id} of={payment} />
          ),
        )}
      </div>
    </section>
  )
}

const lineOf = ({ payment_date, payment_method, authorized_by_name, note, amount }: EntryPayment) => ({
  title: `${formatIsoDate(payment_date)} • ${payment_method || 'Não informado'}`,
  note: `Autorizado por ${authorized_by_name || 'Não informado'} • ${note || '—'}`,
  amount: moneyText(amount),
})

function GivenBack({ of: payment }: { of: EntryPayment }) {
  const { title, note, amount } = lineOf(payment)
  return (
    <ul className="entries">
      <li>
        <span className="two">
          {title}
          <small className="quiet">{note}</small>
        </span>
        <b>{amount}</b>
      </li>
    </ul>
  )
}

function CreditReceipt({ paymentId }: { paymentId: number }) {
  const papers = usePapers()
  return (
    <div className="tools">
      <PaperButtons of={receiptPapers(paymentId)} by={papers} />
    </div>
  )
}
