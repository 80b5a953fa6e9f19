/*
 * Shows the switch for a product's automatic surcharge and, once it is on, the field for its
 * percentage. Both show what the editor's product holds, so turning the switch on or off there
 * brings the percentage field or takes it away.
 */
import { isSet, numberOf } from '../../../../common/fields'
import { NumberField, SwitchField } from '../../../shell/kit/record/fields'
import { useEditor } from '../editor'

/** A percentage that the till adds to this product by itself. */
export function Surcharge() {
  // A percentage of 0 reaches the number field as null, the same as one that was not given.
  const { product } = useEditor()
  return (
    <div className="fields">
      <SwitchField
        name="pos_surcharge_enabled"
        title="Aplicar acréscimo automaticamente neste produto"
        text="Ao adicionar este produto no caixa, a porcentagem já entra no valor. Acompanha a quantidade e pode ser removida nesta venda antes do pagamento. Não altera outros produtos."
      />
      {isSet(product.pos_surcharge_enabled) && (
        <NumberField
          name="pos_surcharge_percent"
          label="Porcentagem (%)"
          hint="Ex.: 100 × R$ 1,00 + 20% = R$ 120,00."
          decimals={2}
          value={numberOf(product.pos_surcharge_percent) || null}
        />
      )}
    </div>
  )
}
