import { useState } from 'react'
import { currency } from '../../../common/money'
import { previewScheduled533 } from '../../../common/pricing/schedule'
import { lineTotal } from '../../../common/pricing/totals'
import { MAX_QUANTITY, parsePieces } from '../measures'
import type { OpenQuestion } from '../types'
import { FigureDialog } from './FigureDialog'

/** How many, for shops that want to be asked every time. */
export function QuantityPrompt({ question }: { question: OpenQuestion }) {
  const [text, setText] = useState(question.typed ?? String(question.quantity ?? 1).replace('.', ','))
  const { entry, options } = question
  const quantity = Math.max(options.minimumQuantity ?? 0, parsePieces(text))
  const price = previewScheduled533(entry, entry.price)
  const scanned = quantity > MAX_QUANTITY
  return (
    <FigureDialog
      {...{ question, quantity, scanned }}
      label="Quantidade"
      hint={
        scanned
          ? 'Informe uma quantidade entre 1 e 99.999.'
          : `${currency(price)} cada • ${currency(lineTotal(price, quantity))}`
      }
      inputMode="decimal"
      value={text}
      onFocus={event => question.typed || event.currentTarget.select()}
      onChange={event => setText(event.target.value.replace(/[^\d.,]/g, ''))}
    />
  )
}
