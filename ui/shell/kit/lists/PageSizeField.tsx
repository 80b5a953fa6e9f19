import { Field } from '../fields/Field'
import { usualSizes } from './Pagination'

/** How long a page is, among the filters of a list. */
export const PageSizeField = ({ value, onChange }: { value: number; onChange(pageSize: number): void }) => (
  <Field label="Registros por página">
    <select className="input" value={value} onChange={event => onChange(Number(event.target.value))}>
      {usualSizes.map(size => (
        <option key={size}>{size}</option>
      ))}
    </select>
  </Field>
)
