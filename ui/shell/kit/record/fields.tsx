import './record.css'
import { type ComponentProps, type ReactNode, useRef } from 'react'
import { type Fields, isSet, numberOf, textOf } from '../../../../common/fields'
import { typedText } from '../../words/typed-text'
import { Switch } from '../choices/Switch'
import { Field } from '../fields/Field'
import { MoneyInput } from '../fields/MoneyInput'
import { NumberInput } from '../fields/NumberInput'
import { isChanged, useRecord } from './record'

type Named = { name: string; label: string; hint?: ReactNode; full?: boolean }

/** The frame of one field of the record: marked when it was changed, and with the refusal that concerns it. */
export function RecordField({ name, label, hint, full, children }: Named & { children: ReactNode }) {
  const { record, loaded, refusals } = useRecord()
  return (
    <Field
      label={label}
      hint={hint}
      full={full}
      changed={isChanged(record[name], loaded[name])}
      error={refusals.find(({ field }) => field === name)?.message}
    >
      {children}
    </Field>
  )
}

/** A code as scanners read it. */
export const withoutBlanks = (typed: string): string => typed.replace(/\s/g, '')

type TextFieldProps = Named &
  Omit<ComponentProps<'input'>, 'name' | 'value' | 'onChange'> & {
    /** What is kept of a typed text. */
    clean?(typed: string): string
    /** What stands there in place of the stored text. */
    shown?: string
    /** What is stored beside it, or in its place. */
    onValue?(value: string): void
  }

export function TextField({
  name,
  label,
  hint,
  full,
  clean = typed => typed,
  shown,
  onValue,
  ...input
}: TextFieldProps) {
  const { record, edit } = useRecord()
  return (
    <RecordField name={name} label={label} hint={hint} full={full}>
      <input
        className="input"
        autoComplete="off"
        {...input}
        name={name}
        value={shown ?? typedText(record[name])}
        onChange={event => {
          const value = clean(event.target.value)
          if (onValue) onValue(value)
          else edit({ [name]: value })
        }}
      />
    </RecordField>
  )
}

export function TextAreaField({
  name,
  label,
  hint,
  full = true,
  ...area
}: Named & Omit<ComponentProps<'textarea'>, 'name'>) {
  const { record, edit } = useRecord()
  return (
    <RecordField name={name} label={label} hint={hint} full={full}>
      <textarea
        className="input"
        value={typedText(record[name])}
        {...area}
        name={name}
        onChange={event => edit({ [name]: event.target.value })}
      />
    </RecordField>
  )
}

type FigureProps = Named & {
  /** What stands there; null for nothing. */
  value?: number | null
  decimals?: number
  /** 0 unless told otherwise; null is no lower bound. */
  min?: number | null
  max?: number
  placeholder?: string
  /** Left empty, it goes back to its figure. */
  required?: boolean
  readOnly?: boolean
  disabled?: boolean
  /** The fields that change with the figure. */
  changes?(record: Fields, value: number): Fields
}

/**
 * What follows from a figure is worked out with every key from the record as it was before the first one: "2" on the
 * way to "2,10" leaves no trace, and Escape gives back all that had followed.
 */
function useFigure({ name, value, changes, required }: FigureProps) {
  const { record, edit } = useRecord()
  const shown = value === undefined ? numberOf(record[name]) : value
  const before = useRef<{ record: Fields; shown: number | null }>(undefined)
  return {
    name,
    value: shown,
    onFocus: () => {
      before.current = undefined
    },
    onValueChange: (typed: number | null) => {
      before.current ??= { record, shown }
      const { record: first, shown: old } = before.current
      const changed = changes?.(first, typed ?? 0) ?? { [name]: typed ?? 0 }
      const back = typed === old || (required && typed === null)
      edit(back ? Object.fromEntries(Object.keys(changed).map(field => [field, first[field]])) : changed)
    },
  }
}

export function NumberField(figure: FigureProps) {
  const { name, label, hint, full, value, changes, required, ...input } = figure
  return (
    <RecordField name={name} label={label} hint={hint} full={full}>
      <NumberInput {...input} {...useFigure(figure)} ariaLabel={label} />
    </RecordField>
  )
}

export function MoneyField(figure: FigureProps) {
  const { name, label, hint, full, value, changes, required, min = 0, ...input } = figure
  return (
    <RecordField name={name} label={label} hint={hint} full={full}>
      <MoneyInput {...input} {...useFigure(figure)} min={min ?? Number.NEGATIVE_INFINITY} ariaLabel={label} />
    </RecordField>
  )
}

export type Option = readonly [value: string, label: string]

type SelectProps = Named & {
  options: readonly Option[]
  /** What an empty field shows. */
  usual?: string
  disabled?: boolean
  onValue?(value: string): void
}

export function SelectField({ name, label, hint, full, options, usual = '', disabled, onValue }: SelectProps) {
  const { record, edit } = useRecord()
  const value = textOf(record[name]) || usual
  return (
    <RecordField name={name} label={label} hint={hint} full={full}>
      <select
        className="input"
        name={name}
        disabled={disabled}
        value={value}
        onChange={event => (onValue ? onValue(event.target.value) : edit({ [name]: event.target.value }))}
      >
        {!options.some(([code]) => code === value) && <option value={value}>{value}</option>}
        {options.map(([code, text]) => (
          <option key={code} value={code}>
            {text}
          </option>
        ))}
      </select>
    </RecordField>
  )
}

/** On or off, with the sentence that says what it does. */
export function SwitchField({
  name,
  title,
  text,
  on,
  disabled,
  onValue,
}: {
  name: string
  title: string
  text?: ReactNode
  on?: boolean
  disabled?: boolean
  onValue?(on: boolean): void
}) {
  const { record, loaded, edit } = useRecord()
  return (
    <div data-changed={isChanged(record[name], loaded[name]) || undefined} className="switch-line">
      <Switch
        name={name}
        disabled={disabled}
        checked={on ?? isSet(record[name])}
        onChange={checked => (onValue ? onValue(checked) : edit({ [name]: checked ? 1 : 0 }))}
      >
        <span className="two">
          {title}
          {text && <small className="quiet">{text}</small>}
        </span>
      </Switch>
    </div>
  )
}
