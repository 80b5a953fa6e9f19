import { Head } from '../../../shell/kit/figures/Head'
import { MoneyField, SwitchField, TextField } from '../../../shell/kit/record/fields'

/** A lower price between two days. */
export function Promotion() {
  return (
    <div className="fields">
      <Head title="Promoção" below="O preço promocional é aplicado automaticamente dentro do período." />
      <SwitchField name="promotion_enabled" title="Produto em promoção" text="Ativar preço promocional no caixa." />
      <MoneyField name="promotion_price" label="Preço promocional" />
      <TextField name="promotion_start" label="Início" type="date" />
      <TextField name="promotion_end" label="Fim" type="date" />
    </div>
  )
}
