import type { ReturnFinancialReceipt } from '../../../main/returns/money/types'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Figure } from '../../shell/kit/figures/Figure'
import { formatQuantityPlain } from '../../shell/words/formats'

export const ReturnedLines = ({ receipt }: { receipt: ReturnFinancialReceipt }) => (
  <ul className="bill">
    {receipt.items.map(({ sale_item_id, quantity, name, amount_cents }) => (
      <li key={sale_item_id}>
        <span className="two">
          {formatQuantityPlain(quantity)} × {name}
        </span>
        {moneyText(amount_cents / 100)}
      </li>
    ))}
  </ul>
)

/** What was stored, and the code that the customer takes along. */
export function StoredReceipt({ receipt }: { receipt: ReturnFinancialReceipt }) {
  const { refund, code, origin_register } = receipt
  return (
    <>
      <p className="two">
        <b>{receipt.return_number}</b>
        <small className="quiet">
          {receipt.customer_name} · venda {receipt.sale_number}
        </small>
      </p>
      <div className="figures three">
        <Figure name="VALOR DEVOLVIDO">{moneyText(receipt.amount_cents / 100)}</Figure>
        {receipt.debt_cents > 0 && <Figure name="ABATIDO NO FIADO">{moneyText(receipt.debt_cents / 100)}</Figure>}
        {refund ? (
          <Figure name={refund.method === 'cash' ? 'REEMBOLSO EM DINHEIRO' : 'REEMBOLSO EM PIX'}>
            {moneyText(refund.amount_cents / 100)}
          </Figure>
        ) : (
          <Figure name="CRÉDITO EMITIDO">{moneyText((receipt.issued_cents ?? 0) / 100)}</Figure>
        )}
      </div>
      {code && (
        <section className="credit-code">
          <small className="quiet">CÓDIGO PARA O OPERADOR</small>
          <b>{code}</b>
          <p className="quiet">
            Utilizar no caixa {origin_register}. Use o crédito inteiro em uma única compra de valor igual ou maior,
            apresentando este código.
          </p>
        </section>
      )}
    </>
  )
}
