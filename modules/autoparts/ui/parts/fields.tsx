/*
 * Input pieces shared by the forms that describe how a part fits a vehicle.
 */
import { RecordField } from '../../../../ui/shell/kit/record/fields'
import { useRecord } from '../../../../ui/shell/kit/record/record'

export const inCapitals = (typed: string): string => typed.toUpperCase()

/** What the counter must know before it sells the part for the vehicle. */
export function RestrictionsField({ label, placeholder }: { label: string; placeholder?: string }) {
  // Shows the notes where no restriction is set, and writes both at once. If typing changed
  // restrictions alone, clearing the field would bring the old notes back.
  const { record, edit } = useRecord()
  return (
    <RecordField name="restrictions" label={label} full>
      <textarea
        className="input"
        name="restrictions"
        rows={2}
        placeholder={placeholder}
        value={String(record.restrictions || record.notes || '')}
        onChange={({ target: { value } }) => edit({ restrictions: value, notes: value })}
      />
    </RecordField>
  )
}
