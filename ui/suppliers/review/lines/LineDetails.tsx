/*
 * Shows the full form of one invoice line: package settings, goods, category, codes, unit and
 * switches. Values are read from the line, and inputs send edits through change to
 * tools.changeLine, so the new line must come back as a prop for the form to follow. The package
 * review steers the layout: while it is on, PackageFields stands on top and the final unit is left
 * out. Goods chosen in the picker go to tools.chooseGoods instead, and clearing them turns the
 * line into a new product.
 */
import { unitOptions } from '../../../../common/catalog/units'
import { Switch } from '../../../shell/kit/choices/Switch'
import { Field } from '../../../shell/kit/fields/Field'
import { MoneyInput } from '../../../shell/kit/fields/MoneyInput'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { NumberInput } from '../../../shell/kit/fields/NumberInput'
import { numberText } from '../../../shell/kit/fields/number-text'
import { GoodsField } from '../../goods/GoodsField'
import { costAdjustmentPercent, countedLine, isPackageReviewed, withQuantity, withUnitCost } from '../model/counted'
import { asNewProduct, canBeNew, isIdentified } from '../model/destination'
import { categoryOf, type InvoiceReviewItem } from '../model/line'
import { applyInvoicePackageDecision, changeLineUnit, withoutPackageReview } from '../model/packages'
import { hasOnePrice, marginOf, pricesOf, withSalePrice } from '../model/prices'
import { FashionFields } from './FashionFields'
import { PackageFields } from './PackageFields'
import { type Change, categoriesId, type LineTools } from './tools'
import { UnitSelect } from './UnitSelect'
import { invoicedText } from './words'

/** Everything else about a line. */
export function LineDetails({
  line,
  tools,
  withFigures,
}: {
  line: InvoiceReviewItem
  /**
   * Its updateStock outranks that of the line. While it is off, the line's switch shows off and is
   * locked, but line.updateStock keeps its value for when the setting returns.
   */
  tools: LineTools
  /** Its quantity, cost and price stand nowhere else. */
  withFigures?: boolean
}) {
  // Goods can be cleared only if there are some and canBeNew lets the line become a new product;
  // an identified line has the picker disabled altogether.
  const { item, goods } = line
  // Binds edits to this line by sourceIndex. They are functions, so withoutPackageReview can be
  // passed on as it is.
  const change: Change = edit => tools.changeLine(item.sourceIndex, edit)
  // For plain fields: they are laid over the line that the edit receives, not over the one drawn
  // here.
  const set = (fields: Partial<InvoiceReviewItem>) => change(line => ({ ...line, ...fields }))
  // Also the state of the package switch: turning it on applies the decision '', so no way of
  // counting is picked yet, and turning it off goes through withoutPackageReview.
  const reviewed = isPackageReviewed(line)
  // Tries the line with the package setting off. If it still counts as reviewed, the review does
  // not hang on the switch, which is then locked because turning it off would change nothing.
  const canEnterWhole = !isPackageReviewed({ ...line, packageReviewEnabled: false })
  return (
    <div className="line-details">
      {reviewed && <PackageFields line={line} onChange={change} />}
      <div className="fields">
        <Field label="Destino no cadastro" full hint={destinationHint(line)}>
          <GoodsField
            label="Destino no cadastro"
            placeholder="Digite nome, código, SKU ou barras"
            disabled={isIdentified(line)}
            name={goods?.name ?? ''}
            onChoose={goods => tools.chooseGoods(item.sourceIndex, goods)}
            onClear={goods && canBeNew(line) ? () => change(asNewProduct) : undefined}
          />
        </Field>
        <Field
          label="Categoria"
          hint={
            !goods &&
            item.suggestionReason === 'similar_product' &&
            `Categoria sugerida por “${item.suggestedProductName}”`
          }
        >
          <input
            className="input"
            list={categoriesId}
            autoComplete="off"
            maxLength={100}
            placeholder="Digite ou escolha a categoria"
            value={categoryOf(line)}
            onChange={event => set({ category: event.target.value })}
          />
        </Field>
        {withFigures && <Figures line={line} onChange={change} />}
        <Field label="Produto da nota" full hint={codesText(line)}>
          <input
            className="input"
            autoComplete="off"
            maxLength={190}
            value={line.description}
            onChange={event => set({ description: event.target.value })}
          />
        </Field>
        {!reviewed && (
          <Field label="Unidade final" hint={invoicedText(line)}>
            <UnitSelect
              options={unitOptions}
              value={line.unit || countedLine(line).unit}
              onChange={unit => change(line => changeLineUnit(line, unit))}
            />
          </Field>
        )}
        <Field label="Código do fornecedor">
          <input
            className="input"
            autoComplete="off"
            maxLength={60}
            value={line.productCode}
            onChange={event => set({ productCode: event.target.value })}
          />
        </Field>
        <Field label="Código de barras">
          <input
            className="input"
            data-codes
            autoComplete="off"
            maxLength={20}
            value={line.barcode}
            onChange={event => set({ barcode: event.target.value.replace(/\s/g, '') })}
          />
        </Field>
        {tools.withFashion && <FashionFields line={line} tools={tools} onChange={change} />}
      </div>
      <div className="switches">
        {withFigures && (
          <Switch checked={line.enabled} onChange={enabled => set({ enabled })}>
            Usar este produto
          </Switch>
        )}
        <Switch
          checked={line.updateStock && tools.updateStock}
          disabled={!tools.updateStock}
          onChange={updateStock => set({ updateStock })}
        >
          Somar estoque
        </Switch>
        <Switch
          checked={reviewed}
          disabled={!canEnterWhole || !line.enabled}
          title="Opcional: venda normal continua igual quando estiver desligado"
          onChange={on => change(on ? line => applyInvoicePackageDecision(line, '') : withoutPackageReview)}
        >
          Configurar embalagem / fracionamento
        </Switch>
      </div>
    </div>
  )
}

/**
 * The order matters: a product that is gone is reported as such before a barcode match is
 * mentioned. Goods that are neither gone nor identified need no hint and get an empty one.
 */
function destinationHint(line: InvoiceReviewItem): string {
  if (!line.goods) return 'Novo cadastro se não houver correspondência'
  if (line.isGone) return 'Este produto foi excluído do cadastro'
  return isIdentified(line) ? 'O código de barras da nota é deste produto' : ''
}

const codesText = ({ item }: InvoiceReviewItem): string =>
  `NCM ${item.ncm || 'não informado'} • CEST ${item.cest || '—'} • CFOP ${item.cfop || '—'}`

/** How many, at what cost and for how much. */
function Figures({ line, onChange }: { line: InvoiceReviewItem; onChange: Change }) {
  // Kept whole, since the cost hint also needs originalUnitCost.
  const counted = countedLine(line)
  const { quantity, unit, unitCost } = counted
  // Zero reads as 'Sem ajuste'. For 5 the plus sign is added here, while -5 brings its own sign.
  const adjusted = costAdjustmentPercent(counted)
  // With null the hint asks for a price. The test is against null and not for a falsy value, so
  // that a margin of 0 is still shown.
  const margin = marginOf(line)
  return (
    <>
      <Field label={`Quantidade a entrar (${unit})`}>
        <NumberInput
          ariaLabel="Quantidade a entrar"
          decimals={6}
          value={quantity}
          onValueChange={quantity => onChange(line => withQuantity(line, quantity))}
        />
      </Field>
      <Field
        label="Custo unitário"
        hint={
          adjusted
            ? `${adjusted > 0 ? '+' : ''}${numberText(adjusted, 2)}% sobre ${moneyText(counted.originalUnitCost, 4)}`
            : 'Sem ajuste'
        }
      >
        <MoneyInput
          ariaLabel="Custo unitário da nota"
          decimals={4}
          value={unitCost}
          onValueChange={cost => onChange(line => withUnitCost(line, cost))}
        />
      </Field>
      {hasOnePrice(line) && (
        <Field
          label="Preço de venda"
          hint={
            margin === null ? 'Informe o preço para calcular a margem' : `Margem sobre custo: ${numberText(margin, 2)}%`
          }
        >
          <MoneyInput
            ariaLabel="Preço de venda"
            value={pricesOf(line).unitPrice}
            onValueChange={price => onChange(line => withSalePrice(line, price))}
          />
        </Field>
      )}
    </>
  )
}
