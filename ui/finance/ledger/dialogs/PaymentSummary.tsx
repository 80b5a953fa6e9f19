import { Check } from 'lucide-react'
import type { PaymentBatchResult } from '../../../../common/finance/payment'
import { currency } from '../../../../common/money'
import { FinancialReceiptActions } from '../../../credit/dialogs/FinancialReceiptActions'
import { Button } from '../../../shell/kit/buttons/Button'
import { Dialog } from '../../../shell/kit/dialogs/Dialog'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { Head } from '../../../shell/kit/figures/Head'
import { Line } from '../../../shell/kit/figures/Line'
import { entryName } from '../entry'

/** The payment stands; its receipt can be handed over now or later. */
export const PaymentSummary = ({ of: result, onClose }: { of: PaymentBatchResult; onClose(): void }) => (
  <Dialog
    title="Resumo da baixa"
    wide
    initialFocus="footer > .primary"
    onClose={onClose}
    actions={
      <Button look="primary" icon={Check} onClick={onClose}>
        Concluir
      </Button>
    }
  >
    <Head
      above="FINANCEIRO INTEGRADO"
      title={`${currency(result.amount)} registrado`}
      below={`Saldo restante das contas selecionadas: ${currency(result.remaining)}`}
    />
    <dl className="bill">
      {result.allocations.map(({ id, description, person, installment, amount, remaining }) => (
        <Line key={id} name={entryName({ id, description })} hint={`${person} • ${installment || '1/1'}`}>
          <span className="two">
            <b>{moneyText(amount)}</b>
            <small className="quiet">{remaining > 0 ? `falta quitar ${moneyText(remaining)}` : 'quitada'}</small>
          </span>
        </Line>
      ))}
    </dl>
    <small className="quiet">Referência: {result.requestId}</small>
    <FinancialReceiptActions receiptRef={result.receiptRef} />
  </Dialog>
)
