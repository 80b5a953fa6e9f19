import { useState } from 'react'
import { currency } from '../../../common/money'
import { numberOf, textOf } from '../../../common/pricing/fields'
import { previewScheduled533 } from '../../../common/pricing/schedule'
import { lineTotal } from '../../../common/pricing/totals'
import { Dialog, DialogActions } from '../../shell/kit/dialogs/Dialog'
import { Field } from '../../shell/kit/fields/Field'
import type { OpenQuestion } from '../types'
import { answer, closeQuestion } from './answer'

/** How many, for shops that want to be asked every time. */
export function QuantityPrompt({ question }: { question: OpenQuestion }) {
  const [text, setText] = useState(String(question.quantity ?? 1).replace('.', ','))
  const { entry, options } = question
  const quantity = Math.max(options.minimumQuantity ?? 0, numberOf(text.replace(',', '.')))
  const price = previewScheduled533(entry, entry.price)
  // A scan that came too early is a larger figure than any quantity.
  const tooMany = quantity > 99_999
  return (
    <Dialog
      title={textOf(entry.name)}
      onClose={closeQuestion}
      onSubmit={() => answer(question, {}, quantity)}
      actions={
        <DialogActions onCancel={closeQuestion} shortcut="Enter" disabled={!(quantity > 0) || tooMany}>
          Adicionar
        </DialogActions>
      }
    >
      <Field
        label="Quantidade"
        hint={
          tooMany
            ? 'Informe uma quantidade entre 1 e 99.999.'
            : `${currency(price)} cada • ${currency(lineTotal(price, quantity))}`
        }
      >
        <input
          className="input large"
          inputMode="decimal"
          autoComplete="off"
          autoFocus
          value={text}
          aria-invalid={tooMany || undefined}
          onFocus={event => event.currentTarget.select()}
          onKeyDown={event => event.key === 'Enter' && tooMany && event.currentTarget.select()}
          onChange={event => setText(event.target.value.replace(/[^\d.,]/g, ''))}
        />
      </Field>
    </Dialog>
  )
}
