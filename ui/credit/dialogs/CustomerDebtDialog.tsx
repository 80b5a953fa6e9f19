import { useState } from 'react'
import { currency } from '../../../common/money'
import type { CustomerDebtQuote, CustomerDebtRow } from '../../../main/credit/customer-debt/types'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { notify } from '../../shell/kit/notices/notify'
import { type RequestState, useAction, useRequest } from '../../shell/request'
import { formatIsoDate } from '../../shell/words/dates'
import type { CustomerDebtDialogProps } from './props'
import { reached } from './receiving/figures'
import { ReceivingForm } from './receiving/ReceivingForm'
import { RefreshDebt } from './receiving/RefreshDebt'
import { useTender } from './receiving/use-tender'
import { receivedForAllMessage } from './receiving/words'
import { useObstacle } from './use-obstacle'

export function CustomerDebtDialog(props: CustomerDebtDialogProps) {
  const quote = useRequest('credit:customer-debt-preview', { customerId: props.customerId })
  useObstacle(quote, props.onClose)
  return quote.data ? <Receive {...props} quote={quote.data} request={quote} /> : null
}

type Known = { quote: CustomerDebtQuote; request: RequestState<CustomerDebtQuote> }

function Receive({ customerId, quote, request, onClose, onDone }: CustomerDebtDialogProps & Known) {
  const { customer, rows, total, planHash } = quote
  const tender = useTender(total)
  // One for as long as the dialog stands: an answer may be lost, and the money is booked once all the same.
  const [requestId] = useState(() => crypto.randomUUID())
  const lines = reached(rows, tender.applied)
  const settled = lines.filter(({ left }) => left === 0).length

  const receive = useAction('credit:customer-receive', receipt => {
    notify(receivedForAllMessage(receipt), receipt.printError ? 'warning' : 'success', 12_000)
    onDone(receipt)
  })

  return (
    <ReceivingForm
      title="Receber dívida total do cliente"
      head={
        <Head
          above="CLIENTE"
          title={customer.name || 'Cliente'}
          below={`${quote.installments} parcela(s) e ${quote.accounts} conta(s) em aberto`}
        >
          <RefreshDebt of={request} />
        </Head>
      }
      owed={{ caption: 'DÍVIDA TOTAL', amount: total }}
      tender={tender}
      paper={{
        label: 'Imprimir comprovante consolidado',
        hint: 'Mostra valor pago, contas e parcelas abatidas e saldo restante. Depois de receber, também é possível enviar pelo WhatsApp ou usar as duas opções.',
      }}
      submit={tender.left === 0 ? 'Receber e quitar dívida' : `Receber ${currency(tender.applied)}`}
      disabled={request.busy || !rows.length}
      busy={receive.busy}
      error={receive.error || request.error}
      debt={planHash}
      onClose={onClose}
      onReceive={pin => receive({ requestId, planHash, customerId, ...tender.request, pin })}
    >
      <Head
        above="ABATIMENTO AUTOMÁTICO"
        title="Contas e parcelas que este valor vai abater"
        below={
          lines.length
            ? `${settled} quitada(s) • ${lines.length - settled} parcial(is). Vencidas primeiro; depois as demais por data.`
            : rows.length
              ? 'Informe o valor para visualizar a distribuição.'
              : 'Nenhuma dívida em aberto encontrada.'
        }
      />
      <dl className="bill reached">
        {lines.map(({ row, applied, left }) => (
          <Line
            key={row.key}
            name={nameOf(row)}
            hint={
              row.fromHost
                ? 'Só pode ser recebida no Host'
                : `Parcela ${row.installment_number}/${row.installments} • ${formatIsoDate(row.due_date)}`
            }
          >
            <span className="two">
              <b>{moneyText(applied)}</b>
              <small className={left ? 'quiet' : undefined}>
                {left ? `Parcial • falta ${moneyText(left)}` : 'Quitada'}
              </small>
            </span>
          </Line>
        ))}
      </dl>
    </ReceivingForm>
  )
}

const nameOf = (row: CustomerDebtRow): string =>
  `${row.kind === 'account' ? 'Conta' : row.booklet_enabled ? 'Carnê' : 'Fiado'} ${row.sale_number}`
