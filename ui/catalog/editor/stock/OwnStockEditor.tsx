import { textOf } from '../../../../common/fields'
import { recipeUnitOf, stockInUnit } from '../../../../common/pricing/contents'
import { packageFactor } from '../../../../common/pricing/package'
import { Segmented } from '../../../shell/kit/choices/Segmented'
import { Head } from '../../../shell/kit/figures/Head'
import { formatQuantity3 } from '../../../shell/words/formats'
import { useEditor } from '../editor'
import { type EditedProduct, productIdOf } from '../product'
import { PackageContentSection } from './PackageContentSection'
import { othersStock } from './source'

/** A kit without parts is goods like any other. */
const asGoods = (product: EditedProduct): EditedProduct =>
  product.product_type === 'kit' ? { ...product, product_type: 'product' } : product

/** The stock of a product that has its own. */
export function OwnStockEditor() {
  const { product, edit } = useEditor()
  const content = <PackageContentSection key={productIdOf(product)} />
  if (textOf(product.product_type).toLowerCase() === 'weight')
    return (
      <>
        <Head
          above="PRODUTO POR PESO"
          title="Um único padrão: preço, custo e estoque por kg"
          below="Não existe conteúdo por embalagem neste modo. A balança e o campo manual entregam a quantidade em quilogramas com três casas decimais."
        />
        <p className="remark">0,100 kg cem gramas • 0,500 kg meio quilo • 1,000 kg um quilo</p>
        {content}
      </>
    )
  const unit = recipeUnitOf(product)
  return (
    <>
      <Head
        above="ESTOQUE INTELIGENTE"
        title="De onde sai o estoque deste produto?"
        below="Escolha estoque próprio ou compartilhe o saldo de outros produtos, em litros, peso, metros ou unidades."
      />
      <Segmented
        label="De onde sai o estoque deste produto?"
        value="own"
        choices={[
          { value: 'own', label: 'Estoque próprio' },
          { value: 'others', label: 'Usar estoque de outros produtos' },
        ]}
        onChange={source => edit(source === 'own' ? asGoods : othersStock)}
      />
      <p className="quiet">
        Estoque atual: {formatQuantity3(product.stock)} {textOf(product.unit) || 'UN'} • Conteúdo:{' '}
        {formatQuantity3(packageFactor(product))} {unit} por unidade / embalagem. Saldo físico:{' '}
        {formatQuantity3(stockInUnit(product))} {unit}.
      </p>
      {content}
    </>
  )
}
