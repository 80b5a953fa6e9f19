/*
 * Shows one payment as a small bill and offers its receipt, both right after booking and when it
 * is opened again from the list. The same Receipt feeds both cases: "historical" picks the title,
 * and amounts that say nothing extra are left out. How the receipt is handed over depends on
 * receiptRef: with one, FinancialReceiptActions takes over; without one, the papers are made from
 * the payment's id, next to a link to the posted sale.
 */
import { Check } from 'lucide-react'
import { useNavigate } from 'react-router'
import { PaperButtons, usePapers } from '../../customers/detail/debts/PaperButtons'
import { Button } from '../../shell/kit/buttons/Button'
import { Dialog } from '../../shell/kit/dialogs/Dialog'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { Notice } from '../../shell/kit/notices/Notice'
import { formatDate } from '../../shell/words/dates'
import { FinancialReceiptActions } from '../dialogs/FinancialReceiptActions'
import { receiptPapers } from './papers'
import { outdatedCodesText, type Receipt, settledText } from './receipt'

/** A payment, booked just now or shown again, and the ways to hand its receipt over. */
export function ReceiptCard({ receipt, onClose }: { receipt: Receipt; onClose(): void }) {
  const papers = usePapers()
  // While a paper is being made, the dialog counts as busy and both "Concluir" and the link to the
  // sale are disabled. This covers the papers made here, not what FinancialReceiptActions does.
  const busy = !!papers.making
  const navigate = useNavigate()
  const { historical, receiptNumber, customerName, amount, receiptRef } = receipt
  // Defaults stand in for fields left undefined, as receiptOfRow leaves them, so a reopened
  // receipt shows no line for money handed over, change or outdated codes. With 100 handed over
  // for a debt of 80 and 20 of change, both extra lines appear; differences up to 0.004 count as
  // none. balanceAfter gets no default: null has its own wording below, whereas 0 is a real
  // balance.
  const { tenderedAmount = amount, changeAmount = 0, outdatedCodes = 0, balanceAfter } = receipt
  return (
    <Dialog
      title={`${historical ? 'Comprovante de pagamento' : 'Pagamento confirmado'} • ${receiptNumber}`}
      wide
      className="receipt-card"
      initialFocus="footer > .primary"
      busy={busy}
      onClose={onClose}
      actions={
        <Button look="primary" icon={Check} disabled={busy} onClick={onClose}>
          Concluir
        </Button>
      }
    >
      <Head above="RECEBIMENTO REGISTRADO" title={customerName} below={settledText(receipt)} />
      <dl className="bill">
        <Line name="Aplicado na dívida" strong>
          {moneyText(amount)}
        </Line>
        {tenderedAmount - amount > 0.004 && <Line name="Valor entregue">{moneyText(tenderedAmount)}</Line>}
        {changeAmount > 0 && (
          <Line name="Troco a devolver" strong>
            {moneyText(changeAmount)}
          </Line>
        )}
        <Line name="Data">{formatDate(receipt.paymentDate)}</Line>
        <Line name="Forma">{receipt.paymentMethod || 'Não informado'}</Line>
        <Line name="Saldo após a baixa">{balanceAfter === null ? 'Consulte o recibo' : moneyText(balanceAfter)}</Line>
      </dl>
      {outdatedCodes > 0 && <Notice type="warning">{outdatedCodesText(outdatedCodes)}</Notice>}
      {receiptRef ? (
        <FinancialReceiptActions receiptRef={receiptRef} />
      ) : (
        <section className="receipt-delivery" aria-label="Entregar comprovante">
          <div className="tools">
            {Number(receipt.postedSaleId) > 0 && (
              <Button disabled={busy} onClick={() => navigate(`/vendas?sale=${receipt.postedSaleId}`)}>
                Abrir cupom em Vendas
              </Button>
            )}
            <PaperButtons of={receiptPapers(Number(receipt.paymentId))} by={papers} />
          </div>
        </section>
      )}
    </Dialog>
  )
}
