import { ChevronDown } from 'lucide-react'
import { currency } from '../../../../common/money'
import type { CheckoutFailure } from '../../../../common/sale'
import { Button } from '../../../shell/kit/buttons/Button'
import { Icon } from '../../../shell/kit/buttons/Icon'
import { Modal } from '../../../shell/kit/dialogs/Modal'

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
          <Sum name="Subtotal com acréscimos" amount={issue.subtotal} />
          <Sum name="Desconto aplicado" amount={issue.discount} />
          <Sum name="Total da venda" amount={issue.total} />
          <Sum name="Pagamentos anteriores" amount={issue.partial} />
        </dl>
      </details>
      <small className="quiet">
        Confira os valores recebidos antes de continuar. Pix e cartão já confirmados não devem ser cobrados novamente.
      </small>
    </Modal>
  )
}

const Sum = ({ name, amount }: { name: string; amount: number }) => (
  <div>
    <dt>{name}</dt>
    <dd>{currency(amount)}</dd>
  </div>
)
