import './quote.css'
import { currency } from '../../../../common/money'
import { Button } from '../../../shell/kit/buttons/Button'
import { Modal } from '../../../shell/kit/dialogs/Modal'
import { Line } from '../../../shell/kit/figures/Line'
import { formatDate } from '../../../shell/words/dates'
import { ShareActions } from './ShareActions'
import { editSavedQuote, finishSavedQuote } from './save'
import { useQuotes } from './state'

/** A quote has been put away: hand it over, go on with it, or serve the next customer. */
export function SavedQuoteWindow() {
  const { saved, shown, busy } = useQuotes()
  if (!saved || !shown) return null
  const lines = [
    ['Cliente', saved.customer_name],
    ['Situação', saved.status_label],
    ['Válido até', formatDate(saved.valid_until)],
    ['Total', currency(saved.total)],
  ]
  return (
    <Modal
      title={`Orçamento ${saved.quote_number} salvo`}
      wide
      topLayer
      onClose={busy ? () => {} : finishSavedQuote}
      initialFocus=".primary"
      footer={
        <>
          <Button disabled={busy !== ''} onClick={editSavedQuote}>
            Voltar e editar
          </Button>
          <Button look="primary" disabled={busy !== ''} onClick={finishSavedQuote}>
            Próximo atendimento
          </Button>
        </>
      }
    >
      <dl className="bill">
        {lines.map(([name, value]) => (
          <Line key={name} name={name}>
            {value}
          </Line>
        ))}
      </dl>
      <ShareActions phone={saved.customer_phone} email={saved.customer_email} />
    </Modal>
  )
}
