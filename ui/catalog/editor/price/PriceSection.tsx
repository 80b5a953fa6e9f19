/*
 * Edits cost, margin and price of a product and shows the tax, extra costs and profit that follow
 * from them. The figures come from productFinancials on each render and are not stored here; the
 * fields pass their changes to withCost, withMargin and withPrice. A combo is costed from its
 * components, so its cost and margin can only be read, and profits are held back while that cost
 * is incomplete. Where the values are just defaults for variants, the same form sits in a folded
 * details element.
 */
import { isSet, numberOf, textOf } from '../../../../common/fields'
import { activeExtraCosts } from '../../../../common/pricing/extra-costs'
import { productFinancials } from '../../../../common/pricing/financials'
import { baseUnitOf } from '../../../../common/pricing/package'
import { Button } from '../../../shell/kit/buttons/Button'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { Figure } from '../../../shell/kit/figures/Figure'
import { Head } from '../../../shell/kit/figures/Head'
import { MoneyField, NumberField, RecordField } from '../../../shell/kit/record/fields'
import { useEditor } from '../editor'
import { shownPrice } from '../save/changes'
import { isSized } from '../variants/variants'
import { isBoxed } from './boxes'
import { ExtraCosts } from './ExtraCosts'
import { withCost, withMargin, withPrice, withSuggestedPrice } from './prices'

/**
 * Takes a number that is a percentage already and leaves the sign to the caller: 33.333 becomes
 * "33,33".
 */
const percent = (value: number) => value.toLocaleString('pt-BR', { maximumFractionDigits: 2 })

/** Cost, margin, price and what is left of it. */
export function PriceSection() {
  const { product, mode } = useEditor()
  // With both modes on, autoparts wins and the product is not treated as fashion.
  const fashion = mode.fashion && !mode.autoparts
  // Only a product that is neither fashion nor sized gets the open form. For a sized one outside
  // fashion, the title passed below is false, which drops the inner heading; undefined would bring
  // back the default title.
  if (!fashion && !isSized(product)) return <Prices />
  return (
    <details>
      <summary>
        <b>{fashion ? 'Valores padrão, custos e impostos da peça' : 'Valores padrão para novas variações'}</b>
      </summary>
      <Prices title={fashion && 'Valores padrão para novas variações'} />
    </details>
  )
}

function Prices({ title = 'Preço, custo e lucro' }: { title?: string | false }) {
  const { product, edit } = useEditor()
  const combo = isSet(product.recipe_enabled)
  // Compared with false on purpose of the missing case: a combo without this flag counts as
  // complete, and only an explicit false replaces the profits with a notice and disables the
  // suggestion.
  const incomplete = combo && product._recipe_cost_complete542 === false
  const figures = productFinancials(product)
  // Profit in relation to cost, not to the price: a net profit of 5 on a cost of 20 is 25%. A cost
  // of 0 gives 0, where the division would give Infinity or NaN.
  const comboMargin = figures.cost > 0 ? (figures.netProfit / figures.cost) * 100 : 0
  // Can be empty, so the labels below either test it or trim the space it would leave behind.
  const each = eachOf(product)
  // The suggested price is only displayed until its button is pressed, which puts it into the
  // product through withSuggestedPrice. For goods sold by weight, the last row takes shares of the
  // price and net profit of one kg: at 40,00 per kg, 100 g shows 4,00 and 500 g shows 20,00.
  return (
    <>
      <div className="fields">
        {title && <Head title={title} below="Os campos ficam maiores e selecionam o valor ao receber foco." />}
        <MoneyField
          name="cost"
          label={combo ? 'Custo calculado dos componentes' : each ? `Custo ${each}` : 'Custo de compra'}
          decimals={4}
          readOnly={combo}
          value={combo ? figures.cost : numberOf(product.cost)}
          // A minus is refused, and not read as nothing.
          min={null}
          changes={withCost}
        />
        {combo ? (
          <RecordField name="margin_percent" label="Lucro atual sobre custo (%)">
            <input className="input" readOnly value={incomplete ? 'Custo incompleto' : percent(comboMargin)} />
          </RecordField>
        ) : (
          <NumberField name="margin_percent" label="Lucro sobre custo (%)" decimals={2} changes={withMargin} />
        )}
        <MoneyField
          name="price"
          label={isBoxed(product) ? `Preço ${each}` : `Preço de venda ${each}`.trim()}
          value={shownPrice(product)}
          min={null}
          required
          changes={withPrice}
        />
        <RecordField name="net_profit" label={each ? `Lucro líquido ${each}` : 'Lucro líquido unitário'}>
          <input className="input" readOnly value={incomplete ? 'Custo incompleto' : moneyText(figures.netProfit)} />
        </RecordField>
      </div>
      {combo && (
        <p className="remark">
          Custo e lucro acompanham os produtos da composição. Se faltar custo na origem, confira o aviso nos
          componentes. O preço de venda do combo só muda quando você o edita.
        </p>
      )}
      <div className="figures">
        <Figure
          name="Lucro bruto"
          hint={incomplete ? 'Confira os componentes' : `${percent(figures.grossMargin)}% da venda`}
        >
          {incomplete ? 'Custo incompleto' : moneyText(figures.grossProfit)}
        </Figure>
        <Figure name="Imposto configurado" hint={`${percent(figures.taxRate)}% puxado do Fiscal simples`}>
          {moneyText(figures.taxAmount)}
        </Figure>
        <Figure name="Outros custos" hint={`${activeExtraCosts(product.extra_costs_json).length} custo(s) ativo(s)`}>
          {moneyText(figures.extraAmount)}
        </Figure>
        <Figure
          name="Lucro líquido real"
          hint={incomplete ? 'Confira os componentes' : `${percent(figures.netMargin)}% após todos os custos`}
        >
          {incomplete ? (
            'Custo incompleto'
          ) : (
            <span className={figures.netProfit < 0 ? 'loss' : 'gain'}>{moneyText(figures.netProfit)}</span>
          )}
        </Figure>
      </div>
      <ExtraCosts price={figures.price} />
      <p className="more">
        {incomplete ? (
          'Complete os custos dos componentes para calcular a sugestão.'
        ) : (
          <span>
            Preço sugerido pela margem: <b>{moneyText(figures.suggested)}</b>
          </span>
        )}
        <Button disabled={incomplete} onClick={() => edit(withSuggestedPrice(product))}>
          Usar sugestão
        </Button>
      </p>
      {product.product_type === 'weight' && (
        <div className="figures three">
          {[
            ['100 g • 0,100 kg', 0.1],
            ['500 g • 0,500 kg', 0.5],
            ['1 kg', 1],
          ].map(([name, share]) => (
            <Figure key={name} name={name} hint={`lucro líquido ${moneyText(figures.netProfit * Number(share))}`}>
              {moneyText(figures.price * Number(share))}
            </Figure>
          ))}
        </div>
      )}
    </>
  )
}

/** In what the figures are told: "por kg"; nothing for a product that is sold whole. */
function eachOf(product: Parameters<typeof baseUnitOf>[0]): string {
  // Boxes are asked first, so a boxed product is told in its base unit even if its type is weight
  // or meter. Further down either the type or the unit M is enough for metres, so goods merely
  // counted in M read "por metro" too.
  if (isBoxed(product)) return `por ${baseUnitOf(product)}`
  if (product.product_type === 'weight') return 'por kg'
  return product.product_type === 'meter' || textOf(product.unit) === 'M' ? 'por metro' : ''
}
