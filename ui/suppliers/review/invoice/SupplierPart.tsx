/*
 * Renders the radio group that settles what happens to the issuer's data, with a supplier picker
 * below it while the mode is 'existing'. It holds no state: the review comes in, and a change goes
 * out as a partial with just the fields it touches.
 */
import { idOf } from '../../../../common/fields'
import { Check } from '../../../shell/kit/choices/Check'
import { SupplierField } from '../../../stock/suppliers/SupplierField'
import type { InvoiceReview } from '../model/review'

const modes: readonly (readonly [InvoiceReview['supplierMode'], string, string])[] = [
  ['existing', 'Vincular a um fornecedor', 'Use um cadastro existente.'],
  ['create', 'Criar com os dados do XML', 'CNPJ, razão social e endereço.'],
  ['none', 'Importar sem vincular', 'Você poderá vincular depois.'],
]

/** What becomes of the one who wrote the invoice. */
export const SupplierPart = ({
  review,
  onChange,
}: {
  review: InvoiceReview
  /**
   * Picking another mode sends supplierId null along with it, so no supplier stays linked to a
   * mode that has no use for one. A falsy id from the picker becomes null as well.
   */
  onChange(change: Partial<InvoiceReview>): void
}) => (
  <fieldset aria-label="O que deseja fazer com os dados do emitente?">
    {modes.map(([mode, name, hint]) => (
      <Check
        key={mode}
        type="radio"
        name="supplier-mode"
        checked={review.supplierMode === mode}
        onChange={() => onChange({ supplierMode: mode, supplierId: mode === 'existing' ? review.supplierId : null })}
      >
        <span className="two">
          {name}
          <small className="quiet">{hint}</small>
        </span>
      </Check>
    ))}
    {review.supplierMode === 'existing' && (
      <SupplierField
        label="Fornecedor existente"
        emptyLabel="Selecionar depois"
        value={review.supplierId ?? ''}
        onChange={id => onChange({ supplierId: idOf(id) || null })}
      />
    )}
  </fieldset>
)
