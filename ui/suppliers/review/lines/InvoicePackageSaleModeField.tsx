/*
 * Asks how opened packages are sold and, once that is answered, takes the prices for both ways.
 * SaleModeChoices writes packageSaleMode and can stand alone; InvoicePackageSaleModeField puts the
 * unit and package prices below it and, for a combo, ComboFields. The figures shown are worked out
 * from the line by countedLine, pricesOf and contentOf, and what is typed is stored in the line
 * again.
 */
import { textOf } from '../../../../common/fields'
import { ChoiceField } from '../../../shell/kit/fields/ChoiceField'
import { Field } from '../../../shell/kit/fields/Field'
import { MoneyInput } from '../../../shell/kit/fields/MoneyInput'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { numberText } from '../../../shell/kit/fields/number-text'
import { contentOf, countedLine } from '../model/counted'
import { type InvoiceReviewItem, productOf } from '../model/line'
import { comboOf, matchingInvoiceCombos, pricesOf, withSalePrice } from '../model/prices'
import { Choice } from './PackageChoices'
import type { Change } from './tools'
import { contentText } from './words'

/**
 * Holds for the name made up by asCombo as well as for a typed one.
 */
const longestName = 160

/**
 * A name that is already there is kept, so going to 'fraction' and back does not lose it.
 * Otherwise a description of 190 characters becomes 196 with 'Combo ' in front and is cut to 160,
 * which keeps its first 154.
 */
const asCombo = (line: InvoiceReviewItem): InvoiceReviewItem => ({
  ...line,
  packageSaleMode: 'combo',
  comboName: line.comboName || `Combo ${line.description}`.slice(0, longestName),
})

/** How opened packages are sold from now on: from one stock, or as a combo of its own. */
export function SaleModeChoices({
  line,
  withKeys,
  onChange,
}: {
  line: InvoiceReviewItem
  withKeys?: boolean
  onChange: Change
}) {
  // Before there is an answer both buttons get undefined and not false, so "not answered yet"
  // differs from "not this one".
  const { packageSaleMode: mode } = line
  return (
    <fieldset className="choices" aria-label="Como você quer vender?">
      <Choice
        shortcut={withKeys ? '1' : undefined}
        chosen={mode ? mode === 'fraction' : undefined}
        hint="Um só cadastro, com venda por caixa ou por unidade e estoque compartilhado entre as duas formas."
        onPress={() => onChange(line => ({ ...line, packageSaleMode: 'fraction' }))}
      >
        Caixa e avulso
      </Choice>
      <Choice
        shortcut={withKeys ? '2' : undefined}
        chosen={mode ? mode === 'combo' : undefined}
        hint={`O produto avulso recebe a entrada. Um combo separado baixa ${contentText(line)} dele a cada venda.`}
        onPress={() => onChange(asCombo)}
      >
        Combo · estoque de outro produto
      </Choice>
    </fieldset>
  )
}

const newCombo = 'new'

/** The same with the combo and the prices of both ways. */
export function InvoicePackageSaleModeField({ line, onChange }: { line: InvoiceReviewItem; onChange: Change }) {
  // The price fields wait for a mode. A package price of 0 is stored as null, the same value that
  // picking a combo sets.
  const { packageSaleMode: mode } = line
  const { unit } = countedLine(line)
  const { unitPrice, packagePrice } = pricesOf(line)
  // What one package holds, with its unit: '12 UN' when contentOf gives 12 and the unit is UN.
  const content = `${numberText(contentOf(line))} ${unit}`
  return (
    <>
      <SaleModeChoices line={line} onChange={onChange} />
      {mode && (
        <div className="fields">
          {mode === 'combo' && <ComboFields line={line} onChange={onChange} />}
          <Field label={`Preço de venda unitário (${unit})`}>
            <MoneyInput
              ariaLabel={`Preço de venda unitário (${unit})`}
              value={unitPrice}
              onValueChange={price => onChange(line => withSalePrice(line, price))}
            />
          </Field>
          <Field
            label={`Preço da caixa${mode === 'combo' ? ' / combo' : ''} (${content})`}
            hint={
              productOf(line)?.invoicePrices451
                ? 'Preços atuais preenchidos. Altere somente o que desejar; os demais valores serão mantidos.'
                : 'Preços independentes: a caixa pode ter desconto próprio.'
            }
          >
            <MoneyInput
              ariaLabel={`Preço da caixa (${content})`}
              value={packagePrice}
              onValueChange={salePackagePrice =>
                onChange(line => ({ ...line, salePackagePrice: salePackagePrice || null }))
              }
            />
          </Field>
        </div>
      )}
    </>
  )
}

/**
 * Picks between a registered combo and a new one. Changing the pick clears salePackagePrice, so a
 * price typed for one combo is not carried over to the next. A registered combo shows its
 * components as fixed text; a new one asks for a name.
 */
function ComboFields({ line, onChange }: { line: InvoiceReviewItem; onChange: Change }) {
  const combos = matchingInvoiceCombos(line)
  // When nothing is chosen the select shows newCombo, and picking that stores comboProductId as
  // null; other entries are turned from string back to number.
  const chosen = comboOf(line)
  return (
    <>
      {combos.length > 0 && (
        <ChoiceField
          label="Caixa / combo cadastrado"
          value={chosen ? String(chosen.id) : newCombo}
          choices={[
            [newCombo, 'Criar novo combo'],
            ...combos.map(({ id, name, price }) => [String(id), `${name} · ${moneyText(price)}`] as const),
          ]}
          onChange={id =>
            onChange(line => ({
              ...asCombo(line),
              comboProductId: id === newCombo ? null : Number(id),
              salePackagePrice: null,
            }))
          }
        />
      )}
      {chosen ? (
        <p className="remark">
          Composição mantida:{' '}
          {chosen.components
            .map(({ quantity, unit, name }) => `${numberText(quantity, 6)} ${textOf(unit)} de ${textOf(name)}`)
            .join(' + ')}
          .
        </p>
      ) : (
        <Field
          label="Nome do combo"
          hint="Escolha o produto avulso em “Destino no cadastro”. O combo terá saldo calculado, sem receber a entrada duas vezes."
        >
          <input
            className="input"
            autoComplete="off"
            maxLength={longestName}
            value={line.comboName}
            onChange={event => onChange(line => ({ ...line, comboName: event.target.value }))}
          />
        </Field>
      )}
    </>
  )
}
