/*
 * Shows the receipt texts of one card transaction in a dialog, one section for each text that
 * exists, or an empty state when the terminal sent none.
 */
import type { TefTransaction } from '../../../main/payments/tef/transactions'
import { Button } from '../../shell/kit/buttons/Button'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { Head } from '../../shell/kit/figures/Head'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { cardLine, paymentName } from './transaction-words'

/** What the terminal has written for the customer and for the shop. */
export function CardReceiptDialog({ of, onClose }: { of: TefTransaction; onClose(): void }) {
  // A missing or empty text drops its pair here, so a transaction with just receiptCustomer gets
  // one section and no empty second heading.
  const receipts = [
    ['Via do cliente', of.receiptCustomer],
    ['Via do estabelecimento', of.receiptMerchant],
  ].filter(([, text]) => text)
  // The text goes into a pre element because a receipt is laid out with spaces and line breaks,
  // which ordinary markup would collapse.
  return (
    <Modal title="Comprovante do cartão" wide onClose={onClose} footer={<Button onClick={onClose}>Fechar</Button>}>
      <Head title={paymentName(of)} below={cardLine(of)} />
      {receipts.length ? (
        <div className="card-receipts">
          {receipts.map(([name, text]) => (
            <section key={name}>
              <small className="quiet">{name}</small>
              <pre>{text}</pre>
            </section>
          ))}
        </div>
      ) : (
        <EmptyState
          title="Sem comprovante"
          text="O terminal não enviou o texto desta transação. Reimprima no próprio Pin Pad."
        />
      )}
    </Modal>
  )
}
