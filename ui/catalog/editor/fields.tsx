import { type ComponentProps, type ReactNode, useRef } from 'react'
import { isSet, numberOf, textOf } from '../../../common/fields'
import { Switch } from '../../shell/kit/choices/Switch'
import { Field } from '../../shell/kit/fields/Field'
import { MoneyInput } from '../../shell/kit/fields/MoneyInput'
import { NumberInput } from '../../shell/kit/fields/NumberInput'
import { useEditor } from './editor'
import type { EditedProduct } from './product'

type Named = { name: string; label: string; hint?: ReactNode; full?: boolean }

/** The frame of one field of the product: marked when it was changed, and with the refusal that concerns it. */
export function ProductField({ name, label, hint, full, children }: Named & { children: ReactNode }) {
  const { product, loaded, refusal } = useEditor()
  return (
    <Field
      label={label}
      hint={hint}
      full={full}
      changed={isChanged(product[name], loaded[name])}
      error={refusal?.field === name && refusal.message}
    >
      {children}
    </Field>
  )
}

export const isChanged = (now: unknown, before: unknown): boolean =>
  now !== before && JSON.stringify(now ?? '') !== JSON.stringify(before ?? '')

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
  const { product, edit } = useEditor()
  return (
    <ProductField name={name} label={label} hint={hint} full={full}>
      <input
        className="input"
        autoComplete="off"
        {...input}
        name={name}
        value={shown ?? String(product[name] ?? '')}
        onChange={event => {
          const value = clean(event.target.value)
          if (onValue) onValue(value)
          else edit({ [name]: value })
        }}
      />
    </ProductField>
  )
}

export function TextAreaField({ name, label, hint, ...area }: Named & Omit<ComponentProps<'textarea'>, 'name'>) {
  const { product, edit } = useEditor()
  return (
    <ProductField name={name} label={label} hint={hint} full>
      <textarea
        className="input"
        // Untrimmed: the space that was just typed is one.
        value={String(product[name] ?? '')}
        {...area}
        name={name}
        onChange={event => edit({ [name]: event.target.value })}
      />
    </ProductField>
  )
}

type FigureProps = Named & {
  /** What stands there; null for nothing. */
  value?: number | null
  decimals?: number
  /** 0 unless told otherwise; null is no lower bound. */
  min?: number | null
  /** Left empty, it goes back to its figure. */
  required?: boolean
  readOnly?: boolean
  disabled?: boolean
  /** The fields of a product that change with the figure. */
  changes?(product: EditedProduct, value: number): EditedProduct
}

/**
 * What follows from a figure is worked out with every key from the product as it was before the first one: "2" on the
 * way to "2,10" leaves no trace, and Escape gives back all that had followed.
 */
function useFigure({ name, value, changes, required }: FigureProps) {
  const { product, edit } = useEditor()
  const shown = value === undefined ? numberOf(product[name]) : value
  const before = useRef<{ product: EditedProduct; shown: number | null }>(undefined)
  return {
    name,
    value: shown,
    onFocus: () => {
      before.current = undefined
    },
    onValueChange: (typed: number | null) => {
      before.current ??= { product, shown }
      const { product: first, shown: old } = before.current
      const changed = changes?.(first, typed ?? 0) ?? { [name]: typed ?? 0 }
      const back = typed === old || (required && typed === null)
      edit(back ? Object.fromEntries(Object.keys(changed).map(field => [field, first[field]])) : changed)
    },
  }
}

export function NumberField(figure: FigureProps) {
  const { name, label, hint, full, value, changes, required, ...input } = figure
  return (
    <ProductField name={name} label={label} hint={hint} full={full}>
      <NumberInput {...input} {...useFigure(figure)} ariaLabel={label} />
    </ProductField>
  )
}

export function MoneyField(figure: FigureProps) {
  const { name, label, hint, full, value, changes, required, min = 0, ...input } = figure
  return (
    <ProductField name={name} label={label} hint={hint} full={full}>
      <MoneyInput {...input} {...useFigure(figure)} min={min ?? Number.NEGATIVE_INFINITY} ariaLabel={label} />
    </ProductField>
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
  const { product, edit } = useEditor()
  const value = textOf(product[name]) || usual
  return (
    <ProductField name={name} label={label} hint={hint} full={full}>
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
    </ProductField>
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
  const { product, loaded, edit } = useEditor()
  return (
    <div data-changed={isChanged(product[name], loaded[name]) || undefined} className="switch-line">
      <Switch
        name={name}
        disabled={disabled}
        checked={on ?? isSet(product[name])}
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
