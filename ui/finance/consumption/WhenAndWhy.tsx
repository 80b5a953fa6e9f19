import { Field } from '../../shell/kit/fields/Field'
import { useRequest } from '../../shell/request'

/** When it was used up, by the shop's clock, and what for. A form finds them as "consumptionAt" and "notes". */
export function WhenAndWhy({ placeholder }: { placeholder: string }) {
  const { data } = useRequest('settings:business-clock')
  const now = data && `${data.date}T${data.time.slice(0, 5)}`
  return (
    <>
      <Field label="Data e hora">
        <input
          key={now}
          className="input"
          type="datetime-local"
          name="consumptionAt"
          required
          defaultValue={now}
          max="9999-12-31T23:59"
        />
      </Field>
      <Field label="Observação">
        <input className="input" name="notes" maxLength={500} autoComplete="off" placeholder={placeholder} />
      </Field>
    </>
  )
}
