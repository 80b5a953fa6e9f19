/*
 * Draws the whole decision about a line's packages: what one holds, the two choices, and below
 * them what the chosen one leaves open. Closed packages need a name in the stock; opened ones need
 * a package name, a measure and a way of selling. No state is kept here: each answer goes out as
 * an edit, and the line that comes back determines which fields appear next.
 */
import { measureUnitOptions, packageUnitOptions, unitOptions } from '../../../../common/catalog/units'
import { Field } from '../../../shell/kit/fields/Field'
import { numberText } from '../../../shell/kit/fields/number-text'
import { Head } from '../../../shell/kit/figures/Head'
import { countedLine, keepsSale, packageNameOf } from '../model/counted'
import type { InvoiceReviewItem } from '../model/line'
import { applyInvoicePackageDecision } from '../model/packages'
import { InvoicePackageSaleModeField } from './InvoicePackageSaleModeField'
import { ContentField, PackageChoices } from './PackageChoices'
import type { Change } from './tools'
import { UnitSelect } from './UnitSelect'

/** What becomes of a line's packages, and how they are sold afterwards. */
export function PackageFields({ line, onChange }: { line: InvoiceReviewItem; onChange: Change }) {
  // Unset until somebody chooses, and until then neither group below is drawn. `keepsSale` hides
  // them too: a product already sold closed and loose, entering closed or with a content of 1,
  // keeps its names and prices.
  const { packageDecision: decision } = line
  // A chosen measure runs through the decision again, as the name of a closed package does, while
  // `salePackageUnit` is written straight to the line, where `packageNameOf` reads it before
  // anything else.
  return (
    <>
      <Head title="Como este produto entrará no estoque?">
        <ContentField line={line} onChange={onChange} />
      </Head>
      <PackageChoices line={line} onChange={onChange} />
      {decision === 'keep' && !keepsSale(line) && (
        <Field
          label="Nome da embalagem no estoque"
          hint={`Entrará como ${numberText(countedLine(line).quantity)} volume(s), sem divisão.`}
        >
          <UnitSelect
            options={unitOptions}
            value={countedLine(line).unit}
            onChange={unit => onChange(line => applyInvoicePackageDecision(line, 'keep', { unit }))}
          />
        </Field>
      )}
      {decision === 'convert' && !keepsSale(line) && (
        <>
          <div className="fields">
            <Field
              label="Embalagem fechada"
              hint="É a forma completa que também poderá ser vendida: saco, caixa, pacote, fardo, galão etc."
            >
              <UnitSelect
                options={packageUnitOptions}
                value={packageNameOf(line)}
                onChange={salePackageUnit => onChange(line => ({ ...line, salePackageUnit }))}
              />
            </Field>
            <Field label="Medida fracionada no estoque">
              <UnitSelect
                options={measureUnitOptions}
                value={countedLine(line).unit}
                onChange={unit => onChange(line => applyInvoicePackageDecision(line, 'convert', { unit }))}
              />
            </Field>
          </div>
          <h3>Como você quer vender?</h3>
          <InvoicePackageSaleModeField line={line} onChange={onChange} />
        </>
      )}
    </>
  )
}
