import { usePos } from '../state'
import { FractionChooser } from './FractionChooser'
import { MeasureDialog } from './MeasureDialog'
import { QuantityPrompt } from './QuantityPrompt'
import { VariantChooser } from './VariantChooser'

/** What must be known before a product can go into the sale. */
export function ProductQuestion() {
  const question = usePos(state => state.question)
  if (!question) return null
  const key = question.askedAt
  if (question.kind === 'variant') return <VariantChooser key={key} question={question} />
  if (question.kind === 'fraction') return <FractionChooser key={key} question={question} />
  if (question.kind === 'quantity') return <QuantityPrompt key={key} question={question} />
  return <MeasureDialog key={key} question={question} />
}
