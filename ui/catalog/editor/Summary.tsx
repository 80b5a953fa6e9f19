/*
 * Shows the photo, the main figures and the split of the price for the product being edited. The
 * parts read the product from the editor's context, so they follow an edit before it is saved.
 * Summary picks one of two lists of figures, Garment for fashion outside autoparts and Figures for
 * the rest, and adds the Earnings chart when the product has no sizes. The photo buttons change
 * image_path through edit, as a field would.
 */
import { isSet, numberOf, textOf } from '../../../common/fields'
import { stockPackageLabel } from '../../../common/pricing/boxes'
import { productFinancials } from '../../../common/pricing/financials'
import { salePackageUnit } from '../../../common/pricing/package'
import { normalizeRecipeUnit, RECIPE_UNITS } from '../../../common/pricing/units'
import { Button } from '../../shell/kit/buttons/Button'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Line } from '../../shell/kit/figures/Line'
import { formatQuantity3 } from '../../shell/words/formats'
import { choosePhoto } from '../products/choose-photo'
import { ProductPhoto } from '../products/ProductPhoto'
import { useEditor } from './editor'
import { boxFigures, isBoxed } from './price/boxes'
import { productIdOf } from './product'
import { shownPrice } from './save/changes'
import { activeVariants, isSized, stockOfSizes } from './variants/variants'

/** The product's photo, and what its fields come to: beside the fields, whichever are open. */
export function Summary() {
  const { product, edit, mode } = useEditor()
  // Stands in for a blank name both in the heading and in the alternative text of the photo.
  const name = textOf(product.name) || 'Produto'

  return (
    <section className="aside" aria-label="Resumo do produto">
      <div className="portrait">
        <ProductPhoto product={product} alt={name} />
        <span className="two">
          <b>{name}</b>
          <Button look="ghost" onClick={() => choosePhoto(image_path => edit({ image_path }))}>
            Selecionar ou trocar foto
          </Button>
          {product.image_path ? (
            <Button look="ghost" onClick={() => edit({ image_path: '' })}>
              Remover foto
            </Button>
          ) : null}
        </span>
      </div>
      <small className="quiet">
        JPG, JPEG, JFIF, PNG ou WEBP.{' '}
        {productIdOf(product)
          ? 'Aceita também fotos baixadas do Google; a imagem é copiada para a pasta segura do PDV e aparece no frente de caixa.'
          : 'Pode escolher a foto agora; o produto só será salvo quando você confirmar o cadastro.'}
      </small>
      <dl className="bill">{mode.fashion && !mode.autoparts ? <Garment /> : <Figures />}</dl>
      {!isSized(product) && <Earnings />}
    </section>
  )
}

/**
 * A boxed product has two prices here: the first line becomes the loose price and a second one
 * gives the price of the box. The lines for stock and price share the flags below, so a new way of
 * selling has to be fitted into both.
 */
function Figures() {
  const { product } = useEditor()
  const boxed = isBoxed(product)
  const combo = isSet(product.recipe_enabled)
  const unit = textOf(product.unit) || 'UN'
  const inUse = numberOf(product.stock_in_use)
  // The hint on the stock line needs all three: not a combo, the in-use flag set, and an amount
  // above zero. With the flag set and stock_in_use at 0, no hint appears.
  const opened = !combo && isSet(product.recipe_component_in_use) && inUse > 0
  // A sized product takes its stock from its sizes, not from product.stock. A boxed one does not
  // use this value at all, as stockPackageLabel writes its whole text.
  const stock = isSized(product) ? stockOfSizes(product) : product.stock
  return (
    <>
      <Line name={boxed ? 'Preço avulso' : 'Preço'} strong>
        {moneyText(shownPrice(product))}
      </Line>
      {boxed && (
        <Line name={`Preço ${salePackageUnit(product)}`} strong>
          {moneyText(boxFigures(product).packagePrice)}
        </Line>
      )}
      <Line
        name="Estoque"
        hint={
          opened && `${formatQuantity3(inUse)} ${RECIPE_UNITS[normalizeRecipeUnit(product.package_unit)].base} em uso`
        }
        strong
      >
        {boxed ? stockPackageLabel(product) : `${formatQuantity3(stock)} ${combo ? 'combos' : unit}`}
      </Line>
    </>
  )
}

function Garment() {
  const { product } = useEditor()
  const variants = activeVariants(product)
  // Counted among the active variants alone, so the line "2 de 5" speaks of the same five that the
  // first line counts. A photo on an inactive variant adds nothing.
  const pictured = variants.filter(({ image_path }) => textOf(image_path)).length
  return (
    <>
      <Line name="Variações ativas" strong>
        {variants.length}
      </Line>
      <Line name="Estoque da grade" strong>
        {formatQuantity3(stockOfSizes(product))} peças
      </Line>
      <Line name="Fotos cadastradas" strong>
        {pictured} de {variants.length}
      </Line>
    </>
  )
}

/** Where the price goes: a bar for each part of it, under its own name. */
function Earnings() {
  // The amounts come ready from productFinancials; this component turns them into widths and
  // positions.
  const { product } = useEditor()
  const { price, cost, taxAmount, extraAmount, netProfit } = productFinancials(product)
  // The shares below divide by the price, so a price of zero would give no usable width. Written
  // as a negation, the test also turns away NaN, which `price <= 0` would let through.
  if (!(price > 0)) return null
  // A percentage of the price, held between 0 and 100. At a price of 50, a cost of 60 comes to 120
  // and is drawn as 100, and a negative profit gets a width of 0.
  const share = (amount: number) => Math.max(0, Math.min(100, (amount / price) * 100))
  const costs = taxAmount + extraAmount
  // The third entry is where the bar starts, in percent from the left. With a price of 100, a cost
  // of 60, other costs of 15 and a profit of 25, the cost runs from 40 to 100, the other costs
  // from 25 to 40 and the profit from 0 to 25, so the three fit end to end. When the costs exceed
  // the price the second start falls below zero, and the drawing below lifts it to 0.
  const bars: [name: string, amount: number, from: number, look: string][] = [
    ['Custo de compra', cost, 100 - share(cost), 'less'],
    ['Imposto e outros custos', costs, 100 - share(cost) - share(costs), 'less'],
    ['Lucro líquido real', netProfit, 0, netProfit < 0 ? 'loss' : 'gain'],
  ]
  return (
    <ul className="chart">
      {bars.map(([name, amount, from, look]) => (
        <li key={name}>
          {name}
          <b>{moneyText(amount)}</b>
          <svg className={look} aria-hidden="true">
            <rect x={`${Math.max(0, from)}%`} width={`${share(amount)}%`} height="100%" />
          </svg>
        </li>
      ))}
    </ul>
  )
}
