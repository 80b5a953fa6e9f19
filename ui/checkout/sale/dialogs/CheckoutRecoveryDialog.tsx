import { ChevronDown } from 'lucide-react'
import { currency } from '../../../../common/money'
import type { CheckoutFailure } from '../../../../common/selling/sale'
import { Button } from '../../../shell/kit/buttons/Button'
import { Icon } from '../../../shell/kit/buttons/Icon'
import { Modal } from '../../../shell/kit/dialogs/Modal'
import { Line } from '../../../shell/kit/figures/Line'

type Props = { issue: CheckoutFailure; onReview(): void; onClose(): void }

/** The payments do not cover the sale: what is missing, in figures that can be compared with the drawer. */
export function CheckoutRecoveryDialog({ issue, onReview, onClose }: Props) {
  return (
    <Modal
      title="Confira o pagamento para concluir"
      topLayer
      wide
      onClose={onClose}
      initialFocus="footer button"
      footer={
        <Button look="primary" onClick={onReview}>
          Revisar formas e valores
        </Button>
      }
    >
      <div role="alert" className="recovery-issue">
        <p>
          <strong>Sua venda continua aberta. Os produtos foram mantidos.</strong>
        </p>
        <div className="figures three">
          <p>
            <small>Saldo da venda</small>
            <b>{currency(issue.balance)}</b>
          </p>
          <p>
            <small>Pagamento informado</small>
            <b>{currency(issue.paid)}</b>
          </p>
          <p className="loss">
            <small>Falta conferir</small>
            <b>{currency(issue.remaining)}</b>
          </p>
        </div>
        <h3>O que aconteceu</h3>
        <p>{issue.reason}</p>
      </div>
      <details>
        <summary>
          Ver composição do total
          <Icon of={ChevronDown} />
        </summary>
        <dl className="bill">
          <Line name="Subtotal com acréscimos">{currency(issue.subtotal)}</Line>
          <Line name="Desconto aplicado">{currency(issue.discount)}</Line>
          <Line name="Total da venda">{currency(issue.total)}</Line>
          <Line name="Pagamentos anteriores">{currency(issue.partial)}</Line>
        </dl>
      </details>
      <small className="quiet">
        Confira os valores recebidos antes de continuar. Pix e cartão já confirmados não devem ser cobrados novamente.
      </small>
    </Modal>
  )
}
