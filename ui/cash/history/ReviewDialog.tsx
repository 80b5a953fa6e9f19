/*
 * Shows one cash closing, takes the amount really counted and sends it off as a review.
 * ReviewDialog reads the reported and expected amounts from the closing, keeps the typed amount in
 * state and hands them all to ReviewEntry. On submit, reviewOf turns the form values and both
 * amounts into the request for cash:review, and the success callback passes the outcome to the
 * parent through onDone. CashClosingComparison reports a divergence upwards, and the dialog's
 * state carries it across to ReviewEntry. Results and CreditSold are plain views of the same
 * closing and hold no state.
 */
import { Printer } from 'lucide-react'
import { useState } from 'react'
import { currency } from '../../../common/money'
import { paidAsMade } from '../../../common/reports/holds'
import type { CashSessionSummary } from '../../../common/selling/cash'
import { operatorShift } from '../../access/shifts/work-shift-table'
import { Button } from '../../shell/kit/buttons/Button'
import type { TypedAmount } from '../../shell/kit/fields/MoneyInput'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Figure } from '../../shell/kit/figures/Figure'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { Notice } from '../../shell/kit/notices/Notice'
import { notify } from '../../shell/kit/notices/notify'
import { useAction } from '../../shell/request'
import { formatDateTimeShort } from '../../shell/words/dates'
import { DrawerEquation } from '../review/CashCheck'
import { CashClosingComparison } from '../review/CashClosingComparison'
import { CashReviewForm499 } from '../review/CashReviewForm499'
import { ReviewEntry } from '../review/ReviewEntry'
import type { SavedReview } from '../review/SavedReviewNotice'
import { reviewOf } from '../review/submit'
import { MovementLines } from '../session/MovementLines'
import { ProviderReceiptsBreakdown } from '../session/ProviderReceiptsBreakdown'

/** The owner compares one closing of this computer with what was really there. Give it a `key` per closing. */
export function ReviewDialog({
  closing,
  onDone,
  onClose,
}: {
  closing: CashSessionSummary
  /**
   * Called from the success callback of the review action, so a failed save does not reach the
   * parent this way. The dialog does not close itself; the parent has to take it away.
   */
  onDone(review: SavedReview): void
  onClose(): void
}) {
  const { session, expected } = closing
  // The operator's own figure, from the first source that has one. The ?? operator skips null and
  // undefined but keeps 0: with no operatorReportedCash, an operator_reported_amount of 0 and a
  // closing_amount of 150, the result is 0, because an empty drawer is a valid report.
  const informed = closing.operatorReportedCash ?? session.operator_reported_amount ?? session.closing_amount ?? 0
  // An amount verified earlier wins over the reported one, so reopening a checked closing starts
  // from the last verified value. useState reads this start value on the first render alone; if
  // the same instance were given another closing, it would go on showing the old amount, which is
  // why the key matters.
  const [real, setReal] = useState<TypedAmount>(closing.verifiedCash ?? session.verified_closing_amount ?? informed)
  // Set by CashClosingComparison in the details and read by ReviewEntry in the primary part. It
  // lives here because the two are siblings and have no other way to share it.
  const [methodDivergence, setMethodDivergence] = useState(false)

  // The difference shown afterwards comes from the reply, not from the amounts on screen, and a
  // reply without one counts as 0. The name uses || so that an empty operator name also becomes
  // Caixa.
  const review = useAction('cash:review', ({ difference }) => {
    notify('Fechamento conferido e salvo')
    onDone({ name: session.operator_name || 'Caixa', difference: difference ?? 0, remote: false })
  })
  // A second action with its own busy state and its own Notice: printing marks the print button as
  // busy, while the form follows the review action. It sends just the session id, so an amount
  // typed but not yet saved is not part of the request.
  const print = useAction('cash:print-summary', () => notify('Relatório detalhado enviado para impressão'))
  const shift = operatorShift(session)

  return (
    <CashReviewForm499
      title={`Conferir caixa de ${session.operator_name}`}
      busy={review.busy}
      onClose={onClose}
      submit={{ busy: review.busy && 'Salvando conferência...', children: 'Confirmar valor real' }}
      onSubmit={values => {
        // No amount means nothing to compare, so the submit ends without a request. The test is
        // against null and not for falsiness, because 0 is a legitimate count and must go through.
        if (real === null) return
        const { status, request } = reviewOf(values, real, expected)
        // The fields of request are spread last, so a sessionId or status inside it would replace
        // the ones written before it. Keep that in mind when reviewOf gains fields.
        review({ sessionId: session.id, status, ...request })
      }}
      identity={
        <>
          <Head
            above={`CAIXA ${session.register_code || `#${session.id}`}`}
            title={session.operator_name}
            below={`${session.work_shift ? shift.label : 'Turno'} • ${session.shift_start || '—'} às ${session.shift_end || '—'}`}
          >
            <Button icon={Printer} busy={print.busy} onClick={() => print({ sessionId: session.id })}>
              Imprimir detalhado
            </Button>
          </Head>
          <Notice of={print} />
          <dl className="bill">
            <Line name="ABERTURA">{formatDateTimeShort(session.opened_at)}</Line>
            <Line name="FECHAMENTO">{formatDateTimeShort(session.closed_at)}</Line>
          </dl>
          <section>
            <Head above="CONFERÊNCIA DO DINHEIRO" title="Composição fiel da gaveta" />
            <DrawerEquation of={closing} expected={expected} />
          </section>
        </>
      }
      primary={
        <ReviewEntry
          {...{ informed, expected, real, methodDivergence }}
          onReal={setReal}
          label="VALOR REAL CONFERIDO PELO ADMIN"
          ariaLabel="Valor real conferido"
          note={session.review_note}
          noteLabel="Observação do gerente / administrador"
          notePlaceholder="Registre observações, justificativas ou providências."
          of={review}
        />
      }
      details={
        <>
          <Results of={closing} />
          <CashClosingComparison details={closing} onDivergence={setMethodDivergence} />
          <CreditSold of={closing.fiadoSold} />
          <section>
            <Head above="SANGRIAS E SUPRIMENTOS" title="Horário, forma, motivo e responsável" />
            <MovementLines
              movements={closing.movementDetails}
              operator={session.operator_name}
              supplyName="Suprimento"
              empty="Nenhuma sangria ou suprimento neste turno."
            />
          </section>
        </>
      }
    />
  )
}

/**
 * The totals of the closing, then the receipts by method and by provider. Money received for
 * earlier credit sales has its own line here, whereas credit granted in this shift is left to
 * CreditSold.
 */
function Results({ of: closing }: { of: CashSessionSummary }) {
  const { methodBalances: balances } = closing
  // Rows of method, label and an extra piece of hint. The as const keeps the method names as
  // literal types, which lets the same name index both closing and balances below. In such a row
  // the hint shows the gross received and the value shows the balance: a pix gross of 500 with a
  // balance of 380 reads 380, with 500 in the hint.
  const digital = [
    ['pix', 'Pix após sangrias', ` • sangrias ${currency(closing.withdrawalsByMethod.pix?.total)}`],
    ['debit', 'Débito após sangrias', ''],
    ['credit', 'Crédito após sangrias', ''],
    ['other', 'Outros após sangrias', ''],
  ] as const
  // Cash is written out apart from the mapped rows because its hint is built from cashReceived and
  // cashChange, and its value is the gross of closing.cash rather than an entry of methodBalances.
  return (
    <>
      <div className="figures">
        <Figure name="VENDAS RECEBIDAS" hint={`${closing.saleCount} venda(s) • ${paidAsMade}`}>
          {moneyText(closing.salesTotal)}
        </Figure>
        <Figure
          name="BRUTO"
          hint={`Acréscimos + ${currency(closing.surcharges)} • descontos - ${currency(closing.discounts)}`}
        >
          {moneyText(closing.grossTotal)}
        </Figure>
        <Figure name="RECEITA LÍQUIDA" hint={`Taxas + impostos - ${currency(closing.paymentFees + closing.taxTotal)}`}>
          {moneyText(closing.netRevenue)}
        </Figure>
        <Figure name="LUCRO LÍQUIDO" hint={`Custo - ${currency(closing.productCost)}`}>
          {moneyText(closing.netProfit)}
        </Figure>
      </div>
      <section>
        <Head above="RECEBIMENTOS DO TURNO" title="Cada forma separada" />
        <dl className="bill">
          <Line
            name="Dinheiro"
            hint={`Recebido ${currency(closing.cashReceived)} • troco - ${currency(closing.cashChange)}`}
          >
            {moneyText(closing.cash.gross)}
          </Line>
          {digital.map(([method, name, more]) => (
            <Line key={method} name={name} hint={`Recebido ${currency(closing[method].gross)}${more}`}>
              {moneyText(balances[method])}
            </Line>
          ))}
          <Line
            name="Fiado / carnê recebido no turno"
            hint={`${closing.fiadoReceived.count} baixa(s), incluídas somente na data do pagamento`}
          >
            {moneyText(closing.fiadoReceived.total)}
          </Line>
        </dl>
      </section>
      <section>
        <Head above="ORIGEM DOS RECEBIMENTOS" title="PIX e cartões separados por provedor" />
        <ProviderReceiptsBreakdown entries={closing.paymentProviderBreakdown} />
      </section>
    </>
  )
}

/**
 * The heading takes its totals ready-made from the summary and does not add up the rows. Whether
 * the list or the sentence for no debts appears depends on rows.length, not on count, so both
 * fields have to agree for the section to read consistently.
 */
function CreditSold({ of: sold }: { of: CashSessionSummary['fiadoSold'] }) {
  return (
    <section>
      <Head
        above="FIADO / CARNÊ CRIADO NESTE TURNO"
        title="Pendente — não entra no caixa até o pagamento"
        below={`${sold.count} venda(s) • Principal ${currency(sold.principal)} • Juros ${currency(sold.interest)} • Em aberto ${currency(sold.outstanding)}`}
      >
        <b>{moneyText(sold.totalDue)}</b>
      </Head>
      {sold.rows.length ? (
        <dl className="bill">
          {sold.rows.map(sale => (
            <Line
              key={sale.sale_id}
              name={sale.customer_name || 'Cliente'}
              hint={`${sale.number} • ${formatDateTimeShort(sale.created_at)} • ${sale.installments}x • ${sale.bookletEnabled ? `CARNÊ ${sale.bookletCode}` : 'FIADO'} • Pendente • aberto ${currency(sale.outstanding)}`}
            >
              {moneyText(sale.totalDue)}
            </Line>
          ))}
        </dl>
      ) : (
        <p className="quiet">Nenhuma dívida fiada foi criada neste turno.</p>
      )}
    </section>
  )
}
