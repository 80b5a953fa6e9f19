/*
 * Edits the promotion switch, the promotional price and its start and end dates. The fields are
 * tied to the product by their names alone. For a product with boxes or sizes only the text under
 * the heading changes; the fields stay editable.
 */
import { Head } from '../../../shell/kit/figures/Head'
import { MoneyField, SwitchField, TextField } from '../../../shell/kit/record/fields'
import { useEditor } from '../editor'
import { isSized } from '../variants/variants'
import { isBoxed } from './boxes'

/** A lower price between two days. Boxes, loose pieces and sizes have their own prices, which stay. */
export function Promotion() {
  const { product } = useEditor()
  const below =
    isBoxed(product) || isSized(product)
      ? 'Tamanhos, cores, caixa e avulso têm preços próprios: neste produto a promoção não vale no caixa.'
      : 'O preço promocional é aplicado automaticamente dentro do período.'
  return (
    <div className="fields">
      <Head title="Promoção" below={below} />
      <SwitchField name="promotion_enabled" title="Produto em promoção" text="Ativar preço promocional no caixa." />
      <MoneyField name="promotion_price" label="Preço promocional" />
      <TextField name="promotion_start" label="Início" type="date" />
      <TextField name="promotion_end" label="Fim" type="date" />
    </div>
  )
}
