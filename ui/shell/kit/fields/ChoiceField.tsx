import { Field } from './Field'

type Choices<Value extends string> = readonly (readonly [value: Value, words: string])[]

/** One of a few, under its label. */
export const ChoiceField = <Value extends string>({
  label,
  value,
  choices,
  onChange,
}: {
  label: string
  value: Value
  choices: Choices<Value>
  onChange(value: Value): void
}) => (
  <Field label={label}>
    <select className="input" value={value} onChange={event => onChange(event.target.value as Value)}>
      <Options of={choices} />
    </select>
  </Field>
)

export const Options = ({ of: choices }: { of: Choices<string> }) =>
  choices.map(([value, words]) => (
    <option key={value} value={value}>
      {words}
    </option>
  ))
