/*
 * Asks for the quantity received and a reason, then sends both for one alert to the replenish
 * channel. Input is held as text while typing and read as a number on submit. The action's
 * callback tells the user and calls onDone; closing the dialog is left to its owner.
 */
import { useState } from 'react'
import type { LowStockAlert } from '../../../common/reports/dashboard'
import { Dialog, DialogActions } from '../../shell/kit/dialogs/Dialog'
import { Field } from '../../shell/kit/fields/Field'
import { cleanNumberText, numberText, readNumber } from '../../shell/kit/fields/number-text'
import { Head } from '../../shell/kit/figures/Head'
import { Notice } from '../../shell/kit/notices/Notice'
import { notify } from '../../shell/kit/notices/notify'
import { useAction } from '../../shell/request'

const usualReason = 'Reposição pelo dashboard'

/** Goods that have come: how many, and why they are entered by hand. */
export function RestockDialog({ alert, onClose, onDone }: { alert: LowStockAlert; onClose(): void; onDone(): void }) {
  // Stands in where the product has no unit, so the labels still name one.
  const unit = alert.unit || 'UN'
  const [quantity, setQuantity] = useState('')
  const [reason, setReason] = useState(usualReason)
  const replenish = useAction('stock-alerts:replenish', () => {
    notify('Reposição registrada e estoque atualizado')
    onDone()
  })
  return (
    <Dialog
      title="Registrar reposição de estoque"
      wide
      busy={replenish.busy}
      onClose={onClose}
      onSubmit={() => {
        // A falsy result, zero included, stops here with a notice, and the dialog stays open with
        // what was typed.
        const came = readNumber(quantity, { min: 0 })
        if (!came) notify('Informe uma quantidade válida.', 'error')
        else replenish({ id: alert.id, quantity: came, reason: reason.trim() || usualReason })
      }}
      actions={
        <DialogActions busy={replenish.busy && 'Atualizando...'} onCancel={onClose}>
          Confirmar reposição
        </DialogActions>
      }
    >
      <Head
        title={alert.name}
        below={`Estoque atual: ${numberText(alert.current_stock)} ${unit} • mínimo ${numberText(alert.threshold)}`}
      />
      <div className="fields">
        <Field label={`Quantidade recebida (${unit})`}>
          <input
            className="input"
            inputMode="decimal"
            autoComplete="off"
            value={quantity}
            onChange={({ target }) => setQuantity(cleanNumberText(target.value))}
            autoFocus
            aria-required
          />
        </Field>
        <Field label="Motivo">
          <input className="input" value={reason} onChange={({ target }) => setReason(target.value)} />
        </Field>
      </div>
      <Notice of={replenish} />
    </Dialog>
  )
}
