import { chargeOf } from '../../../common/finance/charge'
import { currency } from '../../../common/money'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { Notice } from '../../shell/kit/notices/Notice'
import { notify } from '../../shell/kit/notices/notify'
import { usePush } from '../../shell/layout/live/use-push'
import { type RequestState, useAction, useRequest } from '../../shell/request'
import { formatIsoDate } from '../../shell/words/dates'
import { openPaymentMessage } from './messages'
import type { CreditReceiveDialogProps } from './props'
import { AwaitedCode } from './receiving/AwaitedCode'
import { InstallmentPix } from './receiving/InstallmentPix'
import { ReceivingForm } from './receiving/ReceivingForm'
import { RefreshDebt } from './receiving/RefreshDebt'
import { RemainderTerms } from './receiving/RemainderTerms'
import { type CreditDefaults, useRemainder } from './receiving/use-remainder'
import { useTender } from './receiving/use-tender'
import { paidByCodeMessage, receivedMessage } from './receiving/words'
import { balanceOf, type Debt, debtName, type Installment, useDebt } from './use-debt'

export function CreditReceiveDialog(props: CreditReceiveDialogProps) {
  const debt = useDebt(props.creditSaleId, props.onClose)
  const defaults = useRequest('credit:defaults')
  // The customer has paid by the installment's code: nobody takes the money a second time.
  usePush('credit:booklet-paid', paid => {
    if (paid.installmentId !== props.installmentId || paid.left) return debt.reload()
    notify(paidByCodeMessage(paid), 'success', 12_000)
    props.onDone({ ...paid, partial: false })
  })
  const installment = debt.data?.installments.find(({ id }) => id === props.installmentId)
  if (!debt.data || !installment || (defaults.busy && !defaults.data)) return null
  const known = { debt: debt.data, installment, defaults: defaults.data, request: debt }
  return <Receive {...props} {...known} />
}

type Known = { debt: Debt; installment: Installment; defaults?: CreditDefaults; request: RequestState<Debt> }

function Receive({ debt, installment, defaults, request, onClose, onDone }: CreditReceiveDialogProps & Known) {
  const { credit } = debt
  const balance = balanceOf(installment)
  const tender = useTender(balance)
  const remainder = useRemainder(debt, installment, defaults)
  const partial = tender.amount > 0 && tender.left > 0
  const { count, firstDueDate, percent, mode } = remainder.terms

  const receive = useAction('credit:receive', receipt => {
    notify(receivedMessage(receipt), receipt.printError || receipt.byCharge ? 'warning' : 'success', 12_000)
    if (!receipt.whatsappAutomationScheduled) openPaymentMessage(receipt.paymentId)
    onDone(receipt)
  })

  return (
    <ReceivingForm
      title="Receber fiado: total ou parcial"
      head={
        <Head
          above="CLIENTE"
          title={credit.customer_name}
          below={`${debtName(credit)} • parcela ${installment.installment_number}/${credit.installments} • Vence em ${formatIsoDate(installment.due_date)}`}
        >
          <RefreshDebt of={request} />
        </Head>
      }
      owed={{ caption: 'SALDO DESTA PARCELA', amount: balance }}
      tender={tender}
      charge={
        tender.method === 'Pix' && (
          <InstallmentPix
            installmentId={installment.id}
            onCharged={amount => {
              tender.type(amount)
              request.reload()
            }}
          />
        )
      }
      paper={{
        label: 'Imprimir recibo / etiqueta térmica após confirmar',
        hint: 'Formato compacto para bobina de 58 ou 80 mm, com valor, data, forma de pagamento, saldo e novas parcelas.',
      }}
      submit={
        tender.change > 0
          ? `Receber e devolver ${currency(tender.change)}`
          : partial
            ? 'Receber e reparcelar restante'
            : 'Receber valor total'
      }
      disabled={balance === 0}
      busy={receive.busy}
      error={receive.error || request.error}
      debt={balance}
      onClose={onClose}
      onReceive={pin =>
        receive({
          installmentId: installment.id,
          expectedBalance: balance,
          ...tender.request,
          pin,
          interestPercent: percent,
          interestMode: mode,
          ...(partial && { rescheduleInstallments: count, firstDueDate }),
        })
      }
    >
      {partial ? (
        <RemainderTerms left={tender.left} of={remainder} />
      ) : (
        <dl className="bill">
          <Line name="Aplicado na dívida" strong>
            {moneyText(tender.applied)}
          </Line>
          <Line name="Valor entregue" strong>
            {moneyText(tender.amount)}
          </Line>
        </dl>
      )}
      {chargeOf(installment).is === 'payable' && <AwaitedCode installmentId={installment.id} />}
      {balance === 0 && <Notice type="warning">Esta parcela já está paga. Nada foi registrado agora.</Notice>}
    </ReceivingForm>
  )
}
