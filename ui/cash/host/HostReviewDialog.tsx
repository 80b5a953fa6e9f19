/*
 * Lets the Host verify the cash of a closing made on another register. cashOf supplies the
 * expected, reported and starting amounts, the user edits the real one, and submit sends it
 * through host:cash-review together with the target taken from the session. The parent receives
 * two results: a review record for the list, from the answer or built here, and a short summary of
 * what was saved. Receipts and the other detail blocks must cope with missing data, since a
 * session may come without details.
 */
import { useState } from 'react'
import { currency, roundCurrency, toCents } from '../../../common/money'
import type { HostCashDetails, HostCashSession, HostReviewResult } from '../../../common/selling/cash-host'
import type { TypedAmount } from '../../shell/kit/fields/MoneyInput'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Figure } from '../../shell/kit/figures/Figure'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { notify } from '../../shell/kit/notices/notify'
import { useShell } from '../../shell/layout/shell'
import { useAction } from '../../shell/request'
import { DrawerEquation } from '../review/CashCheck'
import { CashClosingComparison } from '../review/CashClosingComparison'
import { CashReviewForm499 } from '../review/CashReviewForm499'
import { ReviewEntry } from '../review/ReviewEntry'
import type { SavedReview } from '../review/SavedReviewNotice'
import { reviewOf } from '../review/submit'
import { MovementLines } from '../session/MovementLines'
import { ProviderReceiptsBreakdown } from '../session/ProviderReceiptsBreakdown'
import { cashOf, targetOf } from './sessions'

/** The Host checks a closing of another register. Give it a `key` per closing. */
export function HostReviewDialog({
  session,
  onDone,
  onClose,
}: {
  session: HostCashSession
  onDone(result: HostReviewResult, saved: SavedReview): void
  onClose(): void
}) {
  // Needed just for the review record built below, as the reviewer's name when the answer brings
  // no record.
  const { operator } = useShell('operator')
  const start = cashOf(session)
  const { expected, informed } = start
  // Read on the first render alone. expected and informed, by contrast, are worked out again from
  // the session on each render, so a new session without a new key would mix its figures with the
  // old typed amount.
  const [real, setReal] = useState<TypedAmount>(start.real)
  const [methodDivergence, setMethodDivergence] = useState(false)
  // State without a setter: the details stay those of the first render, even if the parent passes
  // a newer session object while the user is checking. A closing without details becomes an empty
  // object, so the reads below find undefined instead of failing.
  const [details] = useState<HostCashDetails>(session.details ?? {})
  const review = useAction('host:cash-review')

  async function submit(values: FormData) {
    // Stops when no amount is entered; 0 is a valid count and passes.
    if (real === null) return
    const { status, request } = reviewOf(values, real, expected)
    const answer = await review({ ...targetOf(session), reviewStatus: status, ...request })
    // Without an answer nothing is reported as saved: onDone is not called, and the dialog keeps
    // the typed amount for another try.
    if (!answer) return
    notify(answer.message || 'Conferência confirmada em tempo real.')
    // The record from the answer is preferred. The one built here holds the difference in cents: a
    // corrected amount of 95.50 against 10000 expected cents gives 9550 - 10000 = -450. The
    // summary after it holds currency units, -4.50 in the same case, and goes through
    // roundCurrency because decimal subtraction leaves residue, as in 0.3 - 0.1 =
    // 0.19999999999999998.
    onDone(
      answer.review ?? {
        deviceId: session.device_id,
        cashSessionId: session.local_cash_session_id,
        reviewStatus: status,
        reviewedBy: operator.name || 'Host',
        verifiedCash: request.correctedCashAmount,
        differenceCents: toCents(request.correctedCashAmount) - (session.expected_cents ?? toCents(expected)),
        pendingDeviceAck: true,
      },
      { name: session.device_name || 'Caixa remoto', difference: roundCurrency(real - expected), remote: true },
    )
  }

  // The difference among the top figures is informed minus expected, such as 180 - 200 = -20. It
  // describes the operator's report and does not move while the real amount is being typed.
  return (
    <CashReviewForm499
      title={`Conferir ${session.device_name || 'caixa remoto'}`}
      busy={review.busy}
      onClose={onClose}
      submit={{ busy: review.busy, children: 'Confirmar pelo Host' }}
      onSubmit={submit}
      identity={
        <>
          <div className="figures">
            <Figure name="OPERADOR" hint={session.shift_label || 'Turno não informado'}>
              {session.operator_name || 'Operador'}
            </Figure>
            <Figure name="TOTAL DE VENDAS" hint={`${session.sale_count ?? 0} venda(s)`}>
              {moneyText((session.total_sales_cents ?? 0) / 100)}
            </Figure>
            <Figure name="ESPERADO" hint={`Funcionário informou ${currency(informed)}`}>
              {moneyText(expected)}
            </Figure>
            <Figure
              name="DIFERENÇA INFORMADA"
              hint={session.register_code ? `Caixa ${session.register_code}` : 'Caixa local'}
            >
              {moneyText(informed - expected)}
            </Figure>
          </div>
          <DrawerEquation of={details} expected={expected} />
        </>
      }
      primary={
        <ReviewEntry
          {...{ informed, expected, real, methodDivergence }}
          onReal={setReal}
          label="VALOR REAL CONFERIDO PELO HOST"
          ariaLabel="Valor real conferido pelo Host"
          noteLabel="Observação do Host"
          notePlaceholder="Registre comprovantes, diferença ou observações deste caixa."
          of={review}
        />
      }
      details={
        <>
          <Receipts of={details} />
          <MovementLines movements={details.movementDetails ?? []} supplyName="Suprimento" withParty={false} />
          <CashClosingComparison details={details} onDivergence={setMethodDivergence} />
        </>
      }
    />
  )
}

function Receipts({ of: details }: { of: HostCashDetails }) {
  const { methodBalances: balances, paymentBreakdown: paid } = details
  // The balance is taken when there is one, and a balance of 0 stands because ?? skips just null
  // and undefined. Without a balance the gross of that method is used, and if that is missing too,
  // moneyText receives undefined.
  const left = (method: 'pix' | 'debit' | 'credit') => moneyText(balances?.[method] ?? paid?.[method]?.gross)
  // Cash is read straight from paymentBreakdown and does not go through left, whose type admits
  // just pix, debit and credit. The optional chaining lets the section render for an empty details
  // object.
  return (
    <>
      <section>
        <Head above="RECEBIMENTOS DO CAIXA REMOTO" title="Visão global sincronizada" />
        <dl className="bill">
          <Line name="DINHEIRO">{moneyText(paid?.cash?.gross)}</Line>
          <Line name="PIX APÓS SANGRIAS">{left('pix')}</Line>
          <Line name="DÉBITO APÓS SANGRIAS">{left('debit')}</Line>
          <Line name="CRÉDITO APÓS SANGRIAS">{left('credit')}</Line>
          <Line name="FIADO / CARNÊ RECEBIDO">{moneyText(details.fiadoReceived?.total)}</Line>
          <Line name="FIADO / CARNÊ PENDENTE">{moneyText(details.fiadoSold?.totalDue)}</Line>
        </dl>
      </section>
      <section>
        <Head above="ORIGEM DOS RECEBIMENTOS" title="Recebimentos separados por forma e provedor" />
        <ProviderReceiptsBreakdown entries={details.paymentProviderBreakdown} />
      </section>
    </>
  )
}
