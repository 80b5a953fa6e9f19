import { useState } from 'react'
import { parseQuantityWithUnit } from '../../../../common/catalog/units'
import { numberOf, textOf } from '../../../../common/fields'
import { currency } from '../../../../common/money'
import { costPerContentPackage, doseBreakdown, stockInContentPackages } from '../../../../common/pricing/contents'
import { isMeasureUnit, measureUnits, RECIPE_UNITS, unitCode } from '../../../../common/pricing/units'
import { Button } from '../../../shell/kit/buttons/Button'
import { Field } from '../../../shell/kit/fields/Field'
import { Head } from '../../../shell/kit/figures/Head'
import { formatQuantityPlain } from '../../../shell/words/formats'
import { useEditor } from '../editor'
import { countedInContent } from './content'

const presets = ['980 ml', '1 L', '900 ml', '1 kg', '1 un', '1 m']

/** A figure that was typed counts; until then the one that follows from the product. */
const figureOf = (typed: string | undefined, suggested: number | null): number =>
  typed === undefined ? (suggested ?? Number.NaN) : typed.trim() ? Number(typed.replace(',', '.')) : Number.NaN

/** How many bottles there are, what each holds and costs, and what a dose comes to. */
export function PackageContentSection() {
  const { product, edit } = useEditor()
  const [open, setOpen] = useState(false)
  const [text, setText] = useState('')
  const [measure, setMeasure] = useState('ML')
  const [typedStock, setTypedStock] = useState<string>()
  const [typedCost, setTypedCost] = useState<string>()
  const [done, setDone] = useState('')

  function start() {
    const own = [unitCode(product.package_unit), unitCode(product.unit)].find(isMeasureUnit) ?? 'UN'
    setText(formatQuantityPlain(numberOf(product.package_quantity) || 1))
    setMeasure(own)
    setTypedStock(undefined)
    setTypedCost(undefined)
    setDone('')
    setOpen(true)
  }

  const content = parseQuantityWithUnit(text, measure)
  const suggestedStock = content && stockInContentPackages(product, content)
  const suggestedCost = content && costPerContentPackage(product, content)
  const stock = figureOf(typedStock, suggestedStock)
  const cost = figureOf(typedCost, suggestedCost)
  const liquid = !!content && isMeasureUnit(content.unit) && RECIPE_UNITS[content.unit].dimension === 'volume'
  const [noun, nouns] = liquid ? ['garrafa', 'garrafas'] : ['embalagem', 'embalagens']
  const valid = !!content && Number.isFinite(stock) && Number.isFinite(cost) && cost >= 0
  const doses = valid && liquid ? doseBreakdown({ ...content, stock, cost }) : null

  function apply() {
    if (!valid) return
    edit(product => countedInContent(product, { ...content, stock, cost }))
    setOpen(false)
    setDone('Quantidade, conteúdo e custo aplicados ao formulário. Salve o produto para confirmar.')
  }

  const shown = (typed: string | undefined, suggested: number | null) =>
    typed ?? (suggested === null ? '' : formatQuantityPlain(suggested))
  return (
    <section>
      <Head
        title="Garrafas, embalagens e custo da dose"
        below="Informe a quantidade de garrafas, quanto vem em cada uma e o custo de uma garrafa. A dose usa o mesmo estoque."
      >
        <Button look="ghost" aria-expanded={open} onClick={open ? () => setOpen(false) : start}>
          {open ? 'Fechar configuração' : 'Configurar garrafas / conteúdo'}
        </Button>
      </Head>
      {open && (
        <>
          <div className="tabs">
            {presets.map(preset => (
              <Button
                key={preset}
                look="ghost"
                onClick={() => {
                  setText(preset)
                  setDone('')
                }}
              >
                {preset}
              </Button>
            ))}
          </div>
          <div className="fields">
            <Field label={`1. Quantas ${nouns} há no estoque?`}>
              <input
                className="input"
                inputMode="decimal"
                aria-label="Saldo em embalagens"
                value={shown(typedStock, suggestedStock)}
                onChange={event => setTypedStock(event.target.value)}
              />
            </Field>
            <Field label={`2. Quanto vem em cada ${noun}?`}>
              <input
                className="input"
                aria-label="Conteúdo da unidade comprada"
                placeholder="Ex.: 980 ml"
                value={text}
                onChange={event => {
                  setText(event.target.value)
                  setDone('')
                }}
              />
            </Field>
            <Field label="Medida">
              <select
                className="input"
                aria-label="Medida do conteúdo"
                value={content?.unit ?? measure}
                onChange={event => {
                  setMeasure(event.target.value)
                  setText(formatQuantityPlain(content?.quantity ?? 1))
                }}
              >
                {measureUnits.map(code => (
                  <option key={code}>{code}</option>
                ))}
              </select>
            </Field>
            <Field label={`3. Quanto custa uma ${noun}?`} hint="Preço pago por uma, não pelo estoque inteiro.">
              <input
                className="input"
                inputMode="decimal"
                aria-label="Custo por embalagem"
                value={shown(typedCost, suggestedCost)}
                onChange={event => setTypedCost(event.target.value)}
              />
            </Field>
          </div>
          <small className="quiet">
            {suggestedStock === null
              ? 'Confira a quantidade de embalagens. Peso e volume não são convertidos entre si.'
              : typedStock !== undefined
                ? 'A quantidade informada será o novo saldo de embalagens.'
                : 'Saldo e custo sugeridos a partir do cadastro atual. Confira os valores antes de aplicar.'}
          </small>
          <p aria-live="polite">
            {valid ? (
              <>
                <b>
                  {formatQuantityPlain(stock)} {nouns} × {formatQuantityPlain(content.quantity)} {content.unit}
                </b>
                {doses &&
                  ` = ${formatQuantityPlain(doses.totalBase)} ml (${formatQuantityPlain(doses.totalBase / 1000)} L)`}
                <br />
                Custo de uma {noun}: {currency(cost)} · Valor do saldo: {currency(stock * cost)}
                {doses && (
                  <>
                    <br />
                    Dose de 50 ml: custo {currency(doses.cost)}. {doses.perPackage} doses completas por garrafa +{' '}
                    {formatQuantityPlain(doses.remainder)} ml restantes. O saldo total permite {doses.stockPortions}{' '}
                    doses de 50 ml.
                    <br />
                    Cálculo: {currency(cost)} ÷{' '}
                    {formatQuantityPlain(content.quantity * RECIPE_UNITS[content.unit as 'ML'].factor)} ml × 50 ml.
                  </>
                )}
                <br />
                <small className="quiet">
                  No produto da dose, escolha “Usar estoque de outros produtos”, selecione esta bebida e digite 50 ml.
                </small>
              </>
            ) : (
              'Preencha quantidade, conteúdo e custo para conferir o cálculo.'
            )}
          </p>
          <Button disabled={!valid} onClick={apply}>
            Aplicar quantidade, conteúdo e custo
          </Button>
        </>
      )}
      {done && (
        <p role="status" className="quiet">
          {textOf(done)}
        </p>
      )}
    </section>
  )
}
