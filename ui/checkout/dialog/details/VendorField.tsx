/*
 * Lets the sale be credited to a vendor by writing vendorId to the shared pos state, where ''
 * means no choice, 'none' means expressly nobody and a number is a listed vendor.
 */
import { idOf, textOf } from '../../../../common/pricing/fields'
import { setPos, usePos } from '../../../pos/state'
import { Field } from '../../../shell/kit/fields/Field'
import { useWindows } from '../../sale/windows'

/** Whose sale it is. Without a choice it is the operator's own vendor. */
export function VendorField() {
  // A select reports strings. The change handler keeps '' and 'none' as they are, because Number
  // would turn them into 0 and NaN, and converts the rest, so "12" is stored as 12.
  const vendorId = usePos(state => state.vendorId)
  const vendors = useWindows(state => state.vendors)
  return (
    <Field
      label="Alguém te atendeu?"
      hint="Pesquise/cadastre vendedores na aba Vendedores. O número do vendedor aparece aqui."
    >
      <select
        className="input"
        aria-label="Vendedor da venda"
        value={vendorId}
        onChange={({ target: { value } }) =>
          setPos({ vendorId: value === 'none' || value === '' ? value : Number(value) })
        }
      >
        <option value="">Selecionar vendedor (opcional)</option>
        <option value="none">Sem vendedor nesta venda</option>
        {vendors.map(vendor => (
          <option key={idOf(vendor.id)} value={idOf(vendor.id)}>
            {[vendor.seller_code, vendor.name].map(textOf).filter(Boolean).join(' · ')}
          </option>
        ))}
      </select>
    </Field>
  )
}
