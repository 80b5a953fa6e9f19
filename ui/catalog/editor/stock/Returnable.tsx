import { type Fields, isSet, numberOf } from '../../../../common/fields'
import { ReturnableContainerField } from '../../../returns/container/ReturnableContainerField'
import { Head } from '../../../shell/kit/figures/Head'
import { NumberField, RecordField, SwitchField } from '../../../shell/kit/record/fields'
import { useEditor } from '../editor'
import { productIdOf } from '../product'

/** The container that a customer owes after buying this product. */
export function Returnable() {
  const { product, edit } = useEditor()
  const on = isSet(product.returnable_enabled)
  return (
    <section>
      <div className="fields">
        <Head
          title="Vasilhame retornável"
          below="Ao vender este produto, o cliente fica com uma pendência e o vasilhame volta ao estoque quando a equipe tocar em Devolvido."
        />
        <SwitchField
          name="returnable_enabled"
          title="Gerar pendência para o cliente"
          text="O checkout exigirá um cliente selecionado ou cadastrado."
          disabled={product.product_type === 'service'}
          onValue={on => edit(on ? { returnable_enabled: 1 } : { returnable_enabled: 0, return_product_id: '' })}
        />
        {on && (
          <>
            <RecordField name="return_product_id" label="Vasilhame que volta ao estoque">
              <ReturnableContainerField
                key={productIdOf(product)}
                productId={productIdOf(product)}
                containerId={numberOf(product.return_product_id)}
                known={product.return_product as Fields | undefined}
                onChange={(return_product_id, return_product) => edit({ return_product_id, return_product })}
              />
            </RecordField>
            <NumberField
              name="return_quantity"
              label="Vasilhames por unidade vendida"
              min={0.000001}
              value={numberOf(product.return_quantity) || 1}
            />
            <NumberField
              name="return_due_days"
              label="Prazo sugerido (dias)"
              hint="Zero deixa sem vencimento."
              decimals={0}
            />
          </>
        )}
      </div>
      {on && (
        <p className="remark">
          <b>Use um cadastro separado para o vasilhame</b> Exemplo: “Coca-Cola 2 L retornável” vende; “Vasilhame 2 L”
          recebe a entrada quando for devolvido.
        </p>
      )}
    </section>
  )
}
