/*
 * Edits name, barcode, price, cost and stock of one product in a form whose inputs keep their own
 * text. The texts shown at the start are held fixed, and on submit they are compared with the
 * typed ones, so that only differences are sent. The same save action drives the notice and the
 * busy state of the buttons, and its answer goes to the caller.
 */
import { useState } from 'react'
import { type Fields, idOf, numberOf } from '../../../common/fields'
import { useAwayHint } from '../../catalog/editor/stock/use-away'
import { Button } from '../../shell/kit/buttons/Button'
import { Field } from '../../shell/kit/fields/Field'
import { leadThroughForm } from '../../shell/kit/fields/next-field'
import { Notice } from '../../shell/kit/notices/Notice'
import { notify } from '../../shell/kit/notices/notify'
import { useAction } from '../../shell/request'
import { quickChanges, quickFields } from './quick-changes'

/** The few things of a product that are corrected at the till, with the customer waiting. */
export function QuickEdit({
  product,
  onSaved,
  onCancel,
}: {
  /**
   * Read into the fields only once, when the form mounts. To edit another product the form needs
   * another key, as the lookup gives it by product id.
   */
  product: Fields
  onSaved(product: Fields): void
  onCancel(): void
}) {
  // Runs with the product from the answer, so the caller goes on with what was stored and not with
  // what was typed.
  const save = useAction('pos:product-quick-update', ({ product: stored }) => {
    notify(`${stored.name} atualizado no catálogo e no estoque.`)
    onSaved(stored)
  })
  // With variants the stock input is disabled. A disabled input is absent from the FormData, so
  // quickChanges leaves the stock out of what is sent.
  const hasVariants = numberOf(product.variant_count) > 0
  const away = useAwayHint(idOf(product.id))
  // The list behind the form goes on following the tills.
  const [shown] = useState(() => quickFields(product))
  return (
    <form
      className="quick-edit"
      onKeyDown={leadThroughForm}
      onSubmit={event => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault()
        // If only the price goes from "5,00" to "5,50", data is { price: 5.5 }.
        save({ productId: idOf(product.id), data: quickChanges(shown, new FormData(event.currentTarget)) })
      }}
    >
      <h3>Editar produto</h3>
      <Field label="Nome">
        <input
          className="input"
          name="name"
          // biome-ignore lint/a11y/noAutofocus: the form came by a press on "Editar".
          autoFocus
          defaultValue={shown.name}
          required
        />
      </Field>
      <Field label="Código de barras">
        <input className="input" name="barcode" data-codes defaultValue={shown.barcode} />
      </Field>
      <div className="fields">
        <Field label="Preço">
          <input className="input" name="price" inputMode="decimal" defaultValue={shown.price} />
        </Field>
        <Field label="Custo">
          <input className="input" name="cost" inputMode="decimal" defaultValue={shown.cost} />
        </Field>
        <Field
          label="Estoque"
          hint={hasVariants ? 'Produto com grade: altere o saldo pelo cadastro completo.' : away || undefined}
        >
          <input className="input" name="stock" inputMode="decimal" defaultValue={shown.stock} disabled={hasVariants} />
        </Field>
      </div>
      <Notice of={save} />
      <div className="actions">
        <Button onClick={onCancel} disabled={save.busy}>
          Cancelar
        </Button>
        <Button look="primary" type="submit" busy={save.busy && 'Salvando…'}>
          Salvar
        </Button>
      </div>
    </form>
  )
}
