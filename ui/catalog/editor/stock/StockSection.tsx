import { isSet, textOf } from '../../../../common/fields'
import { baseUnitOf } from '../../../../common/pricing/package'
import { Figure } from '../../../shell/kit/figures/Figure'
import { Head } from '../../../shell/kit/figures/Head'
import { NumberField, RecordField, SelectField } from '../../../shell/kit/record/fields'
import { useEditor } from '../editor'
import { changeUnit } from '../identity/kind'
import { isBoxed } from '../price/boxes'
import { productIdOf } from '../product'
import { isSized, stockOfSizes } from '../variants/variants'
import { OwnStockEditor } from './OwnStockEditor'
import { RecipeEditor542 } from './RecipeEditor542'
import { useAwayHint } from './use-away'

const partUnits = ['UN', 'PC', 'JG', 'KIT', 'PAR', 'L', 'ML', 'M', 'CX', 'PAC']
const units = ['UN', 'L', 'ML', 'CX', 'PAC', 'PC', 'M']

/** Where the stock comes from, in which unit it is counted, and how much there is. */
export function StockSection() {
  const { product, mode } = useEditor()
  const combo = isSet(product.recipe_enabled)
  const boxed = isBoxed(product)
  const weighed = product.product_type === 'weight'
  const kg = weighed ? ' (kg)' : ''
  return (
    <section>
      <Head title="Estoque" below="Escolha o saldo próprio ou o consumo de outros produtos por venda." />
      {!mode.autoparts && !mode.fashion && !boxed && (combo ? <RecipeEditor542 /> : <OwnStockEditor />)}
      {combo && (
        <p className="remark">
          <b>O estoque próprio deste produto não é usado no modo automático.</b> Informe acima o consumo de cada
          componente. Ex.: 1 copo de 300 ml baixa 0,300 L do Açaí puro. A disponibilidade abaixo é calculada; não some
          copos ao estoque do açaí.
        </p>
      )}
      <div className="fields">
        <Unit />
        {!boxed && <CurrentStock />}
        <NumberField name="min_stock" label={`Estoque mínimo${kg}`} />
        <NumberField name="max_stock" label={`Estoque máximo${kg}`} />
      </div>
    </section>
  )
}

function Unit() {
  const { product, edit, mode } = useEditor()
  if (product.product_type === 'weight')
    return (
      <Figure name="UNIDADE PADRÃO" hint="Pesos menores usam decimal: 0,100 kg.">
        KG • quilograma
      </Figure>
    )
  if (product.product_type === 'service')
    return (
      <Figure name="UNIDADE PADRÃO" hint="Serviços não movimentam estoque.">
        SERV • serviço
      </Figure>
    )
  if (isBoxed(product))
    return (
      <Figure name="UNIDADE BASE DO ESTOQUE" hint="Caixa e avulso usam o mesmo saldo real.">
        {baseUnitOf(product)} • baixa sincronizada
      </Figure>
    )
  if (isSet(product.recipe_enabled))
    return (
      <RecordField name="unit" label="Unidade de venda e do estoque">
        <select className="input" disabled>
          <option>UN</option>
        </select>
      </RecordField>
    )
  return (
    <SelectField
      name="unit"
      label="Unidade de venda e do estoque"
      usual="UN"
      options={(mode.autoparts ? partUnits : units).map(code => [code, code] as const)}
      onValue={unit => edit(product => changeUnit(product, unit))}
    />
  )
}

function CurrentStock() {
  const { product } = useEditor()
  const away = useAwayHint(productIdOf(product))
  const combo = isSet(product.recipe_enabled)
  const manual = product.recipe_stock_mode === 'manual'
  if (combo && manual)
    return (
      <NumberField
        name="stock"
        label="Limite manual de vendas"
        hint="Limite adicional; os componentes continuam sendo descontados."
        min={null}
      />
    )
  if (combo)
    return (
      <NumberField
        name="stock"
        label="Disponível pelo estoque vinculado"
        hint="Calculado pelos componentes."
        readOnly
      />
    )
  if (isSized(product))
    return (
      <NumberField
        name="stock"
        label={`Estoque atual (${textOf(product.unit) || 'UN'})`}
        hint={away || 'Quando existe grade, o estoque total do produto é calculado automaticamente.'}
        readOnly
        value={stockOfSizes(product)}
      />
    )
  if (product.product_type === 'weight')
    return (
      <NumberField
        name="stock"
        label="Estoque atual (kg)"
        hint={away || 'Ex.: 25,500 para vinte e cinco quilos e meio.'}
      />
    )
  return (
    <NumberField
      name="stock"
      label={`Estoque atual (${textOf(product.unit) || 'UN'})`}
      hint={away || 'Quantidade disponível para venda.'}
    />
  )
}
