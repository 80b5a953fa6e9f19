/*
 * Lists the terminal's transactions with their state and amount, and offers the actions that each
 * one allows. The list, the running action and the open receipt come from the shared terminal
 * object, so nothing is kept here. Confirming or undoing goes through settle, which reads the list
 * again afterwards, and asking for a receipt fills receipt, which opens the dialog at the bottom.
 */
import '../../../assets/styles/payments.css'
import { Button } from '../../shell/kit/buttons/Button'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { Tag } from '../../shell/kit/figures/Tag'
import { formatDateTimeShort } from '../../shell/words/dates'
import { CardReceiptDialog } from './CardReceiptDialog'
import { cardLine, isPending, paymentName, stateOf } from './transaction-words'
import type { CardTerminal, Settling } from './use-card-terminal'

/** What the terminal charged last, newest first. What nobody confirmed is settled here. */
export function TefTransactions({ terminal, terminalCode }: { terminal: CardTerminal; terminalCode: string }) {
  const { transactions, busy, settle, receipt } = terminal
  // readReceipt is wrapped in an arrow because it takes an optional transaction: passed directly
  // as onClick, it would receive the click event in that place.
  return (
    <section>
      <Head title="Gerenciador TEF deste caixa" below="NSU, autorização, comprovantes, pendências e cancelamentos.">
        <Button
          disabled={!!busy || !transactions.length}
          busy={busy === 'receipt-last'}
          onClick={() => terminal.readReceipt()}
        >
          Último comprovante
        </Button>
      </Head>
      {transactions.length ? (
        <div className="bill card-payments">
          {transactions.map(transaction => {
            // The tag and the two settling buttons rest on the same isPending test. A transaction
            // with status 'cancelled' whose confirmation is still 'pending' shows "Pendente" and
            // can be settled.
            const { type, text } = stateOf(transaction)
            // The busy text must equal the name that settle gives to its run, for example
            // "tef:undo-42" for id 42; otherwise the button would be disabled without showing that
            // it is the one at work.
            const button = (channel: Settling, label: string, done: string) => (
              <Button
                look="ghost"
                disabled={!!busy}
                busy={busy === `${channel}-${transaction.id}`}
                onClick={() => settle(channel, done, transaction)}
              >
                {label}
              </Button>
            )
            // A transaction without a terminal code of its own shows the configured one. Amounts
            // are kept in cents, so 1250 is passed on as 12.5.
            return (
              <div key={transaction.id} data-pending={isPending(transaction) || undefined}>
                <p className="two">
                  <span>{paymentName(transaction)}</span>
                  <small>{cardLine(transaction)}</small>
                  <small>
                    {transaction.terminalCode || terminalCode} • {formatDateTimeShort(transaction.createdAt)}
                  </small>
                </p>
                <span className="check">
                  {isPending(transaction) && button('tef:confirm', 'Confirmar', 'Transação confirmada.')}
                  {isPending(transaction) && button('tef:undo', 'Desfazer', 'Transação desfeita.')}
                  <Button
                    look="ghost"
                    disabled={!!busy}
                    busy={busy === `receipt-${transaction.id}`}
                    onClick={() => terminal.readReceipt(transaction)}
                  >
                    Comprovante
                  </Button>
                </span>
                <Tag type={type}>{text}</Tag>
                <b>{moneyText(transaction.amountCents / 100)}</b>
              </div>
            )
          })}
        </div>
      ) : (
        <p className="quiet">Nenhuma transação TEF neste caixa.</p>
      )}
      {receipt && <CardReceiptDialog of={receipt} onClose={terminal.hideReceipt} />}
    </section>
  )
}
