/*
 * Renders the inputs for supplier, dates and lot of one delivery and keeps no state of its own. An
 * edit lays the changed fields over `of` and hands the new object to onChange, so the inputs only
 * move once the caller passes that object back in. A registered supplier and a typed one exclude
 * each other: picking a row empties the typed name, and typing sets the picked supplier to null in
 * the same change.
 */
import type { ReactNode } from 'react'
import { Field } from '../../shell/kit/fields/Field'
import { SupplierField } from '../suppliers/SupplierField'
import type { Delivery } from './draft'

/** From whom goods came, when, and in which lot. */
export function DeliveryFields<Of extends Delivery>({
  of,
  onChange,
  labels,
  children,
}: {
  of: Of
  onChange(changed: Of): void
  /** What the date of purchase is called, and what the empty fields say. */
  labels: { purchase: string; newSupplier: string; lot: string }
  /** Stands beside the lot. */
  children?: ReactNode
}) {
  // Because `of` is spread first, whatever the caller's type has beyond Delivery survives. An
  // ArrivedLine with a new lot still carries its key, boxes and cost.
  const set = (change: Partial<Delivery>) => onChange({ ...of, ...change })
  return (
    <div className="fields">
      <SupplierField
        full
        label="Fornecedor cadastrado"
        emptyLabel="Selecionar"
        value={of.supplier?.id ?? ''}
        onChange={(_, row) =>
          set(row ? { supplier: { id: row.id, name: row.name }, newSupplier: '' } : { supplier: null })
        }
      />
      <Field label="Ou novo fornecedor" full>
        <input
          className="input"
          maxLength={200}
          autoComplete="off"
          placeholder={labels.newSupplier}
          value={of.newSupplier}
          onChange={event => set({ newSupplier: event.target.value, supplier: null })}
        />
      </Field>
      <Field label={labels.purchase}>
        <input
          className="input"
          type="date"
          value={of.purchaseDate}
          onChange={event => set({ purchaseDate: event.target.value })}
        />
      </Field>
      <Field label="Validade">
        <input
          className="input"
          type="date"
          value={of.expirationDate}
          onChange={event => set({ expirationDate: event.target.value })}
        />
      </Field>
      <Field label="Lote">
        <input
          className="input"
          maxLength={100}
          autoComplete="off"
          placeholder={labels.lot}
          value={of.lotCode}
          onChange={event => set({ lotCode: event.target.value })}
        />
      </Field>
      {children}
    </div>
  )
}
