import { useState } from 'react'
import { currency } from '../../../common/money'
import type { CustomerDebtQuote, CustomerDebtRow } from '../../../main/credit/customer-debt/types'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { Notice } from '../../shell/kit/notices/Notice'
import { notify } from '../../shell/kit/notices/notify'
import { usePush } from '../../shell/layout/live/use-push'
import { type RequestState, useAction, useRequest } from '../../shell/request'
import { formatIsoDate } from '../../shell/words/dates'
import type { CustomerDebtDialogProps } from './props'
import { reached, receivableHere } from './receiving/figures'
import { ReceivingForm } from './receiving/ReceivingForm'
import { RefreshDebt } from './receiving/RefreshDebt'
import { useTender } from './receiving/use-tender'
import { receivedForAllMessage } from './receiving/words'
import { useObstacle } from './use-obstacle'

export function CustomerDebtDialog(props: CustomerDebtDialogProps) {
  const quote = useRequest('credit:customer-debt-preview', { customerId: props.customerId })
  const { data } = quote
  const here = data && receivableHere(data)
  // Said before anybody counts money.
  const nothingHere = data?.atHost && !here
  useObstacle(nothingHere ? { data: undefined, error: data.atHost } : quote, props.onClose)
  // The customer has paid some of it by a code.
  usePush('credit:booklet-paid', quote.reload)
  return data && !nothingHere ? <Receive {...props} quote={data} here={here ?? 0} request={quote} /> : null
}

type Known = {
  quote: CustomerDebtQuote
  /** How much of it can be received at this computer. */
  here: number
  request: RequestState<CustomerDebtQuote>
}

function Receive({ customerId, quote, here, request, onClose, onDone }: CustomerDebtDialogProps & Known) {
  const { customer, rows, total, planHash, atHost } = quote
  const tender = useTender(here)
  const tooMuch = atHost !== '' && tender.amount > here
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
      owed={{ caption: atHost ? 'PODE SER RECEBIDO AQUI' : 'DÍVIDA TOTAL', amount: here }}
      tender={tender}
      paper={{
        label: 'Imprimir comprovante consolidado',
        hint: 'Mostra valor pago, contas e parcelas abatidas e saldo restante. Depois de receber, também é possível enviar pelo WhatsApp ou usar as duas opções.',
      }}
      submit={tender.left === 0 && !atHost ? 'Receber e quitar dívida' : `Receber ${currency(tender.applied)}`}
      disabled={request.busy || !rows.length || tooMuch}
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
      {atHost && (
        <Notice type={tooMuch ? 'error' : 'warning'}>
          {`Este cliente deve ${currency(total)}. Aqui podem ser recebidos até ${currency(here)}; o restante, somente no computador Host.`}
        </Notice>
      )}
      <dl className="bill reached">
        {lines.map(({ row, applied, left }) => (
          <Line
            key={row.key}
            name={nameOf(row)}
            hint={`Parcela ${row.installment_number}/${row.installments} • ${formatIsoDate(row.due_date)}`}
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
