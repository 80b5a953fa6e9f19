import { Check, Printer } from 'lucide-react'
import { currency } from '../../../../common/money'
import { useFigures } from '../../../pos/use-figures'
import { useWindows } from '../../../pos/windows'
import { Button } from '../../../shell/kit/buttons/Button'
import { Modal } from '../../../shell/kit/dialogs/Modal'
import { Figure } from '../../../shell/kit/figures/Figure'
import { Head } from '../../../shell/kit/figures/Head'

const papers = {
  receipt: {
    question: 'Imprimir o cupom desta venda?',
    leaveOut: 'Concluir apenas no sistema',
    print: ['Imprimir cupom', 'Fiscal ou não fiscal'],
    above: 'ÚLTIMA ETAPA',
    title: 'Escolha antes de concluir',
    below:
      'A venda será gravada normalmente com ou sem impressão. A escolha também vale para cupom fiscal e para uma nota que precise continuar na fila automática.',
  },
  account: {
    question: 'Imprimir a conferência da mesa?',
    leaveOut: 'Registrar apenas no sistema',
    print: ['Imprimir conferência', 'O que já foi pago e o que falta'],
    above: 'PAGAMENTO PARCIAL',
    title: 'A mesa continua aberta',
    below: 'O pagamento será registrado com ou sem impressão. O cupom da venda sai quando a conta for fechada.',
  },
} as const

/** The last question of a sale. Closing it stores nothing. */
export function ReceiptQuestion() {
  const question = useWindows(state => state.receiptQuestion)
  if (!question) return null
  const { recommended, answer } = question
  const paper = papers[question.paper]
  const leaveOut = { print: false, icon: Check, title: 'Não imprimir', text: paper.leaveOut }
  const print = { print: true, icon: Printer, title: paper.print[0], text: paper.print[1] }
  // What the shop usually does is the next step, so it stands in the corner.
  const choices = recommended ? [leaveOut, print] : [print, leaveOut]
  return (
    <Modal
      title={paper.question}
      topLayer
      className="receipt-question"
      initialFocus="[data-recommended]"
      onClose={() => answer(null)}
      // The Enter that confirmed the sale may still be held down: it must not answer this as well.
      onKeyDown={event => event.repeat && event.preventDefault()}
      footer={choices.map(({ print, icon, title, text }) => (
        <Button
          key={title}
          look={print === recommended ? 'primary' : 'plain'}
          data-recommended={print === recommended || undefined}
          icon={icon}
          small={text}
          onClick={() => answer(print)}
        >
          {title}
        </Button>
      ))}
    >
      {question.paper === 'receipt' && <Change />}
      <Head above={paper.above} title={paper.title} below={paper.below} />
      <small className="quiet">
        A opção marcada como padrão apenas recebe o foco; o operador sempre confirma a escolha nesta tela.
      </small>
    </Modal>
  )
}

/** The question lies over it, and the drawer opens next. */
function Change() {
  const { changeDue } = useFigures()
  return (
    changeDue > 0 && (
      <div className="figures">
        <Figure name="TROCO">{currency(changeDue)}</Figure>
      </div>
    )
  )
}
