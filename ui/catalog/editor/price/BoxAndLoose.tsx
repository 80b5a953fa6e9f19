/*
 * Edits a product whose single stock is sold both by the closed package and by its content. The
 * product in the editor is the source of everything shown: prices, costs and stock counts are
 * derived from it on each render. Quantities, units, sale prices and portions go through
 * withBoxChange, which gives back the product with the change worked in. The shared number and
 * money fields hand their changes function the product to work on, while the selects and the
 * portion rows call change, which starts from the product of the current render.
 */
import { Trash2 } from 'lucide-react'
import { useState } from 'react'
import { type Fields, isSet, listOf, numberOf, textOf } from '../../../../common/fields'
import { stockPackageLabel } from '../../../../common/pricing/boxes'
import { isSaleUnit, saleUnitTable, unitCode } from '../../../../common/pricing/units'
import { Button } from '../../../shell/kit/buttons/Button'
import { IconButton } from '../../../shell/kit/buttons/IconButton'
import { Field } from '../../../shell/kit/fields/Field'
import { MoneyInput } from '../../../shell/kit/fields/MoneyInput'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { NumberInput } from '../../../shell/kit/fields/NumberInput'
import { Figure } from '../../../shell/kit/figures/Figure'
import { Head } from '../../../shell/kit/figures/Head'
import { MoneyField, NumberField, SelectField, SwitchField, TextField } from '../../../shell/kit/record/fields'
import { formatQuantity3 } from '../../../shell/words/formats'
import { useEditor } from '../editor'
import { contentUnits, packageNames } from './box-choices'
import { type BoxFigures, boxFigures, isBoxed, shownStock, switchBoxes, withBoxChange, withPackageCost } from './boxes'

/** One stock, sold by the closed package and by its content. */
export function BoxAndLoose() {
  const { product, edit } = useEditor()
  const on = isBoxed(product)
  // Two calls within one event would both start from the same product, the second not knowing the
  // first, so fields that belong together go into one call.
  const change = (fields: Fields) => edit(withBoxChange(product, fields))
  // The switch is locked for a product with recipe_enabled, except while boxes are on: without "&&
  // !on" such a product could not be switched back here.
  return (
    <section>
      <Head
        title="Caixa + avulso + variações opcional"
        below="Venda a embalagem fechada ou variações como 200 ml e 300 ml, sempre descontando do mesmo estoque."
      />
      <SwitchField
        name="fraction_sale_enabled"
        title="Venda por caixa ou fracionada"
        text="Ligado, pacote e variações usam um saldo físico único, sincronizado entre Host e caixas."
        disabled={isSet(product.recipe_enabled) && !on}
        onValue={on => edit(switchBoxes(product, on))}
      />
      {on && <Boxes product={product} change={change} />}
    </section>
  )
}

/**
 * Does no stock or price rules of its own: boxFigures and shownStock supply the numbers and the
 * functions given to the fields work out the changes, so inputs and figures are drawn from the
 * same product.
 */
function Boxes({ product, change }: { product: Fields; change(fields: Fields): void }) {
  const box = boxFigures(product)
  const { unit, name } = box
  // One stock told as two numbers. Each of the two fields sends only its own part to
  // withBoxChange, so the other part has to come from the product that is passed along.
  const { packages, loose } = shownStock(product)
  // While this is 0, the package price field shows box.looseValue in its place. The discount
  // remark needs a price above 0 and below the loose value: with a loose value of 50, an own price
  // of 45 shows it, while 0, 50 and 60 do not.
  const own = numberOf(product.sale_package_price)
  // The content shows 1 while the stored quantity counts as 0, and its minimum of 0.001 lets in
  // fractions but not zero. The price per unit is written to sale_unit_price and price in one
  // change, and price is shown only while sale_unit_price is 0. Costs per unit get four decimals
  // because a package divided by its content easily falls below a cent: 10,00 over 300 ML is
  // 0,0333 each.
  return (
    <>
      <div className="fields">
        <NumberField
          name="package_quantity"
          label="Cada embalagem contém"
          hint="Informe qualquer quantidade maior que zero, inclusive 1 L por pacote."
          min={0.001}
          value={numberOf(product.package_quantity) || 1}
          changes={(product, package_quantity) => withBoxChange(product, { package_quantity })}
        />
        <SelectField
          name="package_unit"
          label="Medida do conteúdo"
          usual="UN"
          options={contentUnits}
          onValue={package_unit => change({ package_unit })}
        />
        <SelectField
          name="sale_package_unit"
          label="Nome da embalagem"
          usual="CX"
          options={packageNames}
          onValue={sale_package_unit => change({ sale_package_unit })}
        />
        <MoneyField
          name="fraction_package_cost"
          label={`Custo total da ${name}`}
          hint={`Informe quanto custou a ${name} inteira. O custo por ${unit} será calculado automaticamente.`}
          decimals={4}
          value={box.packageCost}
          changes={withPackageCost}
        />
        <MoneyField
          name="sale_unit_price"
          label={`Preço por ${unit}`}
          value={numberOf(product.sale_unit_price) || numberOf(product.price)}
          changes={(product, price) => withBoxChange(product, { sale_unit_price: price, price })}
        />
        <MoneyField
          name="sale_package_price"
          label={`Preço próprio da ${name}`}
          hint="Independente do preço por kg/unidade. Pode ser menor para dar desconto no saco ou pacote fechado."
          value={own || box.looseValue}
          changes={(product, sale_package_price) => withBoxChange(product, { sale_package_price })}
        />
        <TextField name="sale_unit_barcode" data-codes label={`Código de barras do ${unit}`} placeholder="Opcional" />
        <TextField
          name="sale_package_barcode"
          data-codes
          label={`Código de barras da ${name}`}
          placeholder="Opcional"
        />
      </div>
      <div className="figures three">
        <Figure name="CONVERSÃO AUTOMÁTICA" hint={`A baixa sempre acontece em ${unit}.`}>
          1 {name} = {formatQuantity3(box.factor)} {unit}
        </Figure>
        <Figure name="CUSTO DIVIDIDO AUTOMATICAMENTE" hint={`Custo de ${moneyText(box.unitCost, 4)} por ${unit}`}>
          {moneyText(box.packageCost)} ÷ {formatQuantity3(box.factor)}
        </Figure>
        <Figure
          name="COMPARAÇÃO AUTOMÁTICA"
          hint={`Equivale a ${moneyText(box.packagePrice / box.factor)} por ${unit}${
            own > 0 && own < box.looseValue ? ' • preço fechado com desconto' : ''
          }`}
        >
          {name} fechada: {moneyText(box.packagePrice)}
        </Figure>
      </div>
      <BoxProfit {...box} />
      <Portions product={product} change={change} />
      <div className="fields">
        <Head
          above="ESTOQUE FÁCIL"
          title="Informe caixas fechadas e o saldo aberto"
          below="O sistema soma tudo e mantém um único saldo confiável."
        />
        <NumberField
          name="_fraction_package_stock"
          label={`${name} fechadas`}
          decimals={0}
          value={packages}
          changes={(product, packages) => withBoxChange(product, { _fraction_package_stock: packages })}
        />
        <NumberField
          name="_fraction_loose_stock"
          label={`${unit} avulsos`}
          value={loose}
          changes={(product, loose) => withBoxChange(product, { _fraction_loose_stock: loose })}
        />
        <Figure name="SALDO TOTAL SINCRONIZADO" hint={`${formatQuantity3(product.stock)} ${unit} no banco`}>
          {stockPackageLabel(product)}
        </Figure>
      </div>
      <p className="remark">
        <b>Exemplo automático</b> 10 CX × 10 UN = 100 UN. Vendendo 1 avulso: 9 CX + 9 UN. Vendendo uma caixa inteira
        depois: 8 CX + 9 UN.
      </p>
    </>
  )
}

/**
 * Only shows what boxFigures has worked out, so a change to the calculation belongs there and
 * reaches this panel and the figures above it alike.
 */
function BoxProfit(box: BoxFigures) {
  const { unit, name } = box
  // Only an amount below zero is styled as a loss; exactly 0 counts as a gain.
  const signed = (amount: number) => <span className={amount < 0 ? 'loss' : 'gain'}>{moneyText(amount)}</span>
  // The margin arrives as a percentage already and is only rounded and given its sign: 12.346 is
  // shown as "12,35%".
  return (
    <section>
      <Head
        title="Custo e ganho reais da embalagem"
        below="Calculado pela quilagem/conteúdo informado acima e pelo preço próprio da embalagem."
      />
      <div className="figures three">
        <Figure name="Quilagem / conteúdo" hint={`por ${name}`}>
          {formatQuantity3(box.factor)} {unit}
        </Figure>
        <Figure name={`Custo líquido da ${name}`} hint={`${moneyText(box.unitCost, 4)} por ${unit}`}>
          {moneyText(box.packageCost)}
        </Figure>
        <Figure name="Venda avulsa equivalente" hint="se vender todo o conteúdo separado">
          {moneyText(box.looseValue)}
        </Figure>
        <Figure name="Desconto no fechado" hint={`já abatido do preço da ${name}`}>
          {moneyText(box.discount)}
        </Figure>
        <Figure name={`Ganho líquido por ${unit}`} hint="preço menos custo do produto">
          {signed(box.unitGain)}
        </Figure>
        <Figure
          name={`Lucro líquido da ${name}`}
          hint={`margem ${box.packageMargin.toLocaleString('pt-BR', { maximumFractionDigits: 2 })}%`}
        >
          {signed(box.packageProfit)}
        </Figure>
      </div>
      <small className="quiet">
        Este lucro já desconta o custo da mercadoria e o desconto do pacote. Taxas do pagamento e impostos são
        descontados no lucro líquido real dos relatórios após a venda.
      </small>
    </section>
  )
}

/** Ready-made amounts, each with its own price and codes. */
function Portions({ product, change }: { product: Fields; change(fields: Fields): void }) {
  // The rows have no state of their own. What is typed goes through change into the product and is
  // read back from its JSON text on the next render.
  const portions = listOf(product.fraction_options_json)
  // Id of the portion added last on this screen. The text helper compares it with each row, so
  // that only the new row's name field asks for the focus.
  const [added, setAdded] = useState('')
  const { unit } = boxFigures(product)
  // A portion is taken from the same stock as the loose content, so it has to be measured in the
  // same dimension as the base unit. The lookup needs a unit that is a key of the table; the cast
  // only satisfies the compiler and checks nothing at run time.
  const { dimension } = saleUnitTable[unit as keyof typeof saleUnitTable]
  // Object.keys gives plain strings, so isSaleUnit comes first and the table is indexed only with
  // codes it accepts.
  const units = Object.keys(saleUnitTable).filter(
    code => isSaleUnit(code) && saleUnitTable[code].dimension === dimension,
  )
  // Adding, editing and removing all end here. The whole list is written back as one string, so a
  // caller must also pass the rows that did not change.
  const store = (rows: readonly Fields[]) => change({ fraction_options_json: JSON.stringify(rows) })
  // Finds the row by its position, which also works for a stored portion without an id. The spread
  // keeps the row's other fields, including those this form does not show.
  const set = (at: number, fields: Fields) =>
    store(portions.map((portion, index) => (index === at ? { ...portion, ...fields } : portion)))
  // Appends one base unit at price and cost 0 with blank name and codes: with KG as the base unit,
  // the new row starts as 1 KG. Nothing asks for the blanks to be filled before the row is stored.
  function add() {
    // Milliseconds are enough to tell apart rows added by separate clicks. The id is also the
    // React key, so the inputs of the remaining rows stay with their portions when another one is
    // removed.
    const id = `fraction-${Date.now()}`
    store([...portions, { id, label: '', quantity: 1, unit, price: 0, cost: 0, code: '', barcode: '' }])
    // autoFocus acts only when an input is mounted, so the id is set in the same click that stores
    // the row.
    setAdded(id)
  }
  // Makes one text input bound to the field that is named: with "code" at position 2, typing calls
  // set(2, { code: … }). It is called as a function and not used as a component, because a
  // component declared in here would be a new type on each render and React would remount the
  // input at each key, losing the focus.
  const text = (portion: Fields, at: number, field: string, label: string, placeholder: string) => (
    <Field label={label}>
      <input
        className="input"
        // biome-ignore lint/a11y/noAutofocus: typed on the button that added it, a name's blanks would add others.
        autoFocus={field === 'label' && portion.id === added}
        placeholder={placeholder}
        value={String(portion[field] ?? '')}
        onChange={event => set(at, { [field]: event.target.value })}
      />
    </Field>
  )
  // Where unitCode finds no code for the stored unit, the select shows the base unit; the portion
  // itself changes only when somebody picks one. An emptied price or cost arrives as null and is
  // stored as 0. Removing goes by position too, so it also works for rows without an id.
  return (
    <section>
      <Head
        above="APRESENTAÇÕES OPCIONAIS"
        title="Pesos, volumes e valores prontos"
        below="Crie 100 g, 500 g, 1 L, 250 ml ou outra medida. Cada apresentação pode ter preço, custo e código próprios, sempre baixando do mesmo estoque."
      >
        <Button onClick={add}>Adicionar apresentação</Button>
      </Head>
      {!portions.length && (
        <p className="quiet">
          Nenhuma apresentação extra. O produto continuará oferecendo apenas avulso e embalagem fechada.
        </p>
      )}
      {portions.map((portion, at) => (
        <div key={textOf(portion.id) || at} className="fields portion">
          {text(portion, at, 'label', 'Nome curto', 'Ex.: Porção 100 g')}
          <Field label="Quantidade">
            <NumberInput
              ariaLabel="Quantidade"
              min={0.001}
              value={numberOf(portion.quantity)}
              onValueChange={quantity => set(at, { quantity })}
            />
          </Field>
          <Field label="Medida">
            <select
              className="input"
              value={unitCode(portion.unit) || unit}
              onChange={event => set(at, { unit: event.target.value })}
            >
              {units.map(code => (
                <option key={code}>{code}</option>
              ))}
            </select>
          </Field>
          <Field label="Preço">
            <MoneyInput
              ariaLabel="Preço"
              value={numberOf(portion.price)}
              onValueChange={price => set(at, { price: price ?? 0 })}
            />
          </Field>
          <Field label="Custo">
            <MoneyInput
              ariaLabel="Custo"
              decimals={4}
              value={numberOf(portion.cost)}
              onValueChange={cost => set(at, { cost: cost ?? 0 })}
            />
          </Field>
          {text(portion, at, 'code', 'Código interno', 'Opcional')}
          {text(portion, at, 'barcode', 'Código de barras', 'Opcional')}
          <IconButton
            icon={Trash2}
            label="Remover apresentação"
            onClick={() => store(portions.filter((_, index) => index !== at))}
          />
        </div>
      ))}
    </section>
  )
}
