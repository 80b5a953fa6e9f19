import { type Fields, idOf, numberOf, textOf } from '../../../common/fields'
import { Button } from '../../shell/kit/buttons/Button'
import { Field } from '../../shell/kit/fields/Field'
import { parseMoneyInput } from '../../shell/kit/fields/money-text'
import { Notice } from '../../shell/kit/notices/Notice'
import { notify } from '../../shell/kit/notices/notify'
import { useAction } from '../../shell/request'

const plain = (value: unknown) => String(numberOf(value)).replace('.', ',')
/** Null where nothing was typed: the product is then refused, not sold or counted at 0. */
const typed = (values: FormData, name: string) => parseMoneyInput(textOf(values.get(name)), Number.NEGATIVE_INFINITY, 3)

/** The few things of a product that are corrected at the till, with the customer waiting. */
export function QuickEdit({
  product,
  onSaved,
  onCancel,
}: {
  product: Fields
  onSaved(product: Fields): void
  onCancel(): void
}) {
  const save = useAction('pos:product-quick-update', ({ product: stored }) => {
    notify(`${stored.name} atualizado no catálogo e no estoque.`)
    onSaved(stored)
  })
  const hasVariants = numberOf(product.variant_count) > 0
  return (
    <form
      className="quick-edit"
      onSubmit={event => {
        event.preventDefault()
        const values = new FormData(event.currentTarget)
        save({
          productId: idOf(product.id),
          data: {
            name: textOf(values.get('name')),
            barcode: textOf(values.get('barcode')),
            price: typed(values, 'price'),
            cost: typed(values, 'cost'),
            ...(hasVariants ? {} : { stock: typed(values, 'stock') }),
          },
        })
      }}
    >
      <h3>Editar produto</h3>
      <Field label="Nome">
        <input
          className="input"
          name="name"
          // biome-ignore lint/a11y/noAutofocus: the form came by a press on "Editar".
          autoFocus
          defaultValue={textOf(product.name)}
          required
        />
      </Field>
      <Field label="Código de barras">
        <input className="input" name="barcode" defaultValue={textOf(product.barcode)} />
      </Field>
      <div className="fields">
        <Field label="Preço">
          <input
            className="input"
            name="price"
            inputMode="decimal"
            defaultValue={numberOf(product.regular_price ?? product.price)
              .toFixed(2)
              .replace('.', ',')}
          />
        </Field>
        <Field label="Custo">
          <input className="input" name="cost" inputMode="decimal" defaultValue={plain(product.cost)} />
        </Field>
        <Field
          label="Estoque"
          hint={hasVariants ? 'Produto com grade: altere o saldo pelo cadastro completo.' : undefined}
        >
          <input
            className="input"
            name="stock"
            inputMode="decimal"
            defaultValue={plain(product.stock)}
            disabled={hasVariants}
          />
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
