/*
 * Lays out what the online store needs to know of a product: its text and badge, its packed
 * measures, its gallery and whether it sells without stock. The fields are tied to the product's
 * record by their `name`, and the gallery editor takes the same record by itself, so no values are
 * passed down and nothing is saved here. The channels are the exception: they work by the
 * product's id and load their own data.
 */
import '../panels.css'
import { idOf, listOf, numberOf, textOf } from '../../../../common/fields'
import { Head } from '../../../shell/kit/figures/Head'
import { Line } from '../../../shell/kit/figures/Line'
import { NumberField, SwitchField, TextAreaField, TextField } from '../../../shell/kit/record/fields'
import { useRecord } from '../../../shell/kit/record/record'
import { formatQuantity3 } from '../../../shell/words/formats'
import { ProductChannels } from './ProductChannels'
import { ProductGalleryEditor } from './ProductGalleryEditor'

/** How a product shows in the online store. Its name, price and stock are those of the till. */
export function StorefrontProductPresentation() {
  // Read here only for the id and for the line about stock, which is shown and not edited. A
  // product without a unit is counted in 'UN'.
  const { record: product } = useRecord()
  // A product that was not saved yet has no id to ask the channels for, so a remark takes their
  // place. The id is also the `key` of `ProductChannels`: another product mounts it anew, and no
  // links of the former one stay on the screen.
  const id = idOf(product.id)
  return (
    <>
      <section>
        <Head title="Apresentação na loja online" below="O cadastro, o preço e o saldo partem deste produto no PDV." />
        <div className="fields">
          <TextAreaField
            name="storefront_description"
            label="Descrição para o cliente"
            rows={6}
            maxLength={4000}
            placeholder="Detalhes, composição e cuidados com o produto"
          />
          <TextField
            name="storefront_badge"
            label="Selo de destaque"
            maxLength={80}
            placeholder="Ex.: Novidade, Mais vendido"
          />
        </div>
      </section>
      <section>
        <Head
          title="Embalagem para cálculo de frete"
          below="Informe o produto já embalado. A transportadora usa estas medidas reais na cotação."
        />
        <div className="fields store-measures">
          <NumberField name="shipping_weight_kg" label="Peso (kg)" />
          <NumberField name="shipping_width_cm" label="Largura (cm)" decimals={2} />
          <NumberField name="shipping_height_cm" label="Altura (cm)" decimals={2} />
          <NumberField name="shipping_length_cm" label="Comprimento (cm)" decimals={2} />
        </div>
      </section>
      <ProductGalleryEditor />
      <section>
        <SwitchField
          name="storefront_allow_backorder"
          title="Vender sem estoque"
          text="Permite comprar no catálogo mesmo com saldo zero ou negativo. Canais conectados devem seguir a mesma regra de disponibilidade. Desmarque para limitar os pedidos ao saldo disponível."
        />
        <dl className="bill">
          <Line
            name="Estoque do PDV"
            hint="Variações são vinculadas individualmente. Um pedido recebido novamente não deve descontar o saldo outra vez."
          >
            {formatQuantity3(numberOf(product.stock))} {textOf(product.unit) || 'UN'} •{' '}
            {listOf(product.variants).length} variações cadastradas
          </Line>
        </dl>
      </section>
      {id ? (
        <ProductChannels key={id} id={id} />
      ) : (
        <p className="remark">Salve o produto para configurar os vínculos.</p>
      )}
    </>
  )
}
