import { isSet, numberOf } from '../../../../common/fields'
import { rendererApi } from '../../../shell/client'
import { type LookupRecord, RecordLookupField } from '../../../shell/kit/fields/RecordLookupField'
import { Head } from '../../../shell/kit/figures/Head'
import { NumberField, RecordField, SwitchField } from '../../../shell/kit/record/fields'
import { useEditor } from '../editor'
import { productIdOf } from '../product'

/** The container that a customer owes after buying this product. */
export function Returnable() {
  const { product, edit } = useEditor()
  const on = isSet(product.returnable_enabled)
  const containerId = numberOf(product.return_product_id)
  const container = (product.return_product ?? {}) as Partial<LookupRecord>
  // Only products that can stand on a shelf, and never this one.
  const search = async (_: string, request: unknown) =>
    rendererApi.invoke('db:page', {
      table: 'products',
      search: String((request as { search?: string }).search ?? ''),
      pageSize: 20,
      filters: { active: 1, returnableCandidate: true, excludeProductId: productIdOf(product) },
    })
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
              <RecordLookupField
                key={productIdOf(product)}
                label="Vasilhame que volta ao estoque"
                request={search}
                value={containerId ? { ...(Number(container.id) === containerId && container), id: containerId } : null}
                onChange={record =>
                  edit({ return_product_id: record ? Number(record.id) : '', return_product: record })
                }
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
