/*
 * Shows a product's main data in a dialog with nothing to edit. The raw fields are first turned
 * into pairs of name and text, then drawn as lines, with a dash for empty text.
 */
import { type Fields, textOf } from '../../../common/fields'
import { currency } from '../../../common/money'
import { Button } from '../../shell/kit/buttons/Button'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { Line } from '../../shell/kit/figures/Line'

/**
 * Empty text is returned as it is, before `Number` could turn it into 0. A stock of 1234.5 becomes
 * '1.234,5'.
 */
const amount = (value: unknown) => textOf(value) && Number(value).toLocaleString('pt-BR', { maximumFractionDigits: 2 })

/** A product to be read, for those who came from a report. */
export function ProductSheetDialog({ product, onClose }: { product: Fields; onClose(): void }) {
  // Stock needs its own dash because the unit follows it: without a figure it reads '— un', which
  // the general check for empty text would not catch. Only false or 0 counts as inactive, so a
  // product without the field reads 'Ativo'.
  const lines: [string, string][] = [
    ['Código', textOf(product.sku)],
    ['Código de barras', textOf(product.barcode)],
    ['Preço', currency(product.price)],
    ['Estoque', `${amount(product.stock) || '—'} ${textOf(product.unit)}`],
    ['Categoria', textOf(product.category)],
    ['Situação', product.active === false || product.active === 0 ? 'Inativo' : 'Ativo'],
  ]
  return (
    <Modal
      title={textOf(product.name)}
      onClose={onClose}
      closeLabel="Fechar ficha do produto"
      footer={
        <Button look="primary" onClick={onClose}>
          Fechar
        </Button>
      }
    >
      <p className="quiet">Ficha do produto · somente consulta</p>
      <dl className="bill">
        {lines.map(([name, value]) => (
          <Line key={name} name={name}>
            {value || '—'}
          </Line>
        ))}
      </dl>
    </Modal>
  )
}
