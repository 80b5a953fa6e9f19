import { defaultOf, type NumberKey, rangeOf } from '../../common/settings/table'
import { useForm } from '../settings/form/form'
import { Field } from '../shell/kit/fields/Field'
import { NumberInput } from '../shell/kit/fields/NumberInput'

/** A figure under its label. An emptied field goes back to the one that it held. */
export function NumberField({ name, label, most }: { name: NumberKey; label: string; most?: number }) {
  const form = useForm()
  const range = rangeOf(name)
  const shown = Number(form.text(name, defaultOf(name)).replace(',', '.'))
  return (
    <Field label={label} changed={form.isChanged(name)}>
      <NumberInput
        ariaLabel={label}
        value={shown}
        min={range.least}
        max={most ?? range.most}
        decimals={range.decimals}
        onValueChange={number => number !== shown && form.set({ [name]: String(number) })}
      />
    </Field>
  )
}
