import { currency } from '../../../../common/money'
import type { CustomerDebtReceiveAnswer } from '../../../../main/credit/customer-debt/types'
import type { ResultOf } from '../../../../main/program/channels'

const sentences = (...parts: (string | false)[]): string => parts.filter(Boolean).join(' ')

const printFailure = (printError?: string): string | false => !!printError && `A impressão falhou: ${printError}`

type Received = Pick<
  ResultOf<'credit:receive'>,
  | 'amount'
  | 'receiptNumber'
  | 'changeAmount'
  | 'storeCreditGenerated'
  | 'postedSaleNumber'
  | 'partial'
  | 'rescheduledInstallments'
  | 'importedDebt'
  | 'newInterest'
  | 'printError'
  | 'byCharge'
>

/** What was received for an installment, and what became of the rest. */
export const receivedMessage = (receipt: Received): string =>
  sentences(
    receipt.byCharge
      ? paidByCodeMessage(receipt)
      : `Recebimento de ${currency(receipt.amount)} registrado. Recibo ${receipt.receiptNumber}.`,
    receipt.changeAmount > 0
      ? `Troco a devolver: ${currency(receipt.changeAmount)}.`
      : receipt.storeCreditGenerated > 0 && `Crédito gerado para o cliente: ${currency(receipt.storeCreditGenerated)}.`,
    !!receipt.postedSaleNumber && `Lançado também em Vendas como ${receipt.postedSaleNumber}.`,
    receipt.partial &&
      !receipt.byCharge &&
      `O restante foi redistribuído em ${receipt.rescheduledInstallments} parcela(s)${
        receipt.importedDebt ? ', sem juros.' : `, com ${currency(receipt.newInterest)} de novos juros.`
      }`,
    printFailure(receipt.printError),
  )

/** The provider told of it while somebody was about to receive it. */
export const paidByCodeMessage = ({ amount }: Pick<Received, 'amount'>): string =>
  `O cliente pagou ${currency(amount)} pelo código da parcela. Não receba de novo.`

type ReceivedForAll = Pick<
  CustomerDebtReceiveAnswer,
  'amount' | 'affectedInstallments' | 'settledInstallments' | 'balanceAfter' | 'receiptNumber' | 'printError'
>

/** How far one amount went over all that a customer owed. */
export const receivedForAllMessage = (receipt: ReceivedForAll): string =>
  sentences(
    `${currency(receipt.amount)} abatido(s) automaticamente em ${receipt.affectedInstallments} conta(s)/parcela(s);`,
    `${receipt.settledInstallments} ficou(ram) quitada(s).`,
    `Saldo do cliente: ${currency(receipt.balanceAfter)}. Recibo ${receipt.receiptNumber}.`,
    printFailure(receipt.printError),
  )
