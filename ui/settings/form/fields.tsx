import { type ComponentProps, type ReactNode, useState } from 'react'
import {
  type AllowedFor,
  type ChoiceKey,
  defaultOf,
  isHostMasterSettingKey,
  type NumberKey,
  rangeOf,
  type SettingKey,
  type SwitchKey,
} from '../../../common/settings/table'
import { isSwitchedOn } from '../../../common/settings/values'
import { OnOff } from '../../shell/kit/choices/OnOff'
import { Setting } from '../../shell/kit/choices/Setting'
import { NumberInput } from '../../shell/kit/fields/NumberInput'
import { useShell } from '../../shell/layout/shell'
import { useForm } from './form'

/** Pairs of a stored value and the words for it. */
export type Options = readonly (readonly [value: string, label: string])[]

type Line<Key extends SettingKey> = { name: Key; title: ReactNode; hint?: ReactNode; wide?: boolean }

/** A till shows the company's rules, and only the Host changes them: what a till saved of them would not be kept. */
const useKeptByHost = (name: SettingKey): boolean =>
  useShell('managedTerminal').managedTerminal && isHostMasterSettingKey(name)

export function SwitchSetting({ name, tag, ...line }: Line<SwitchKey> & { tag?: ReactNode }) {
  const form = useForm()
  const locked = useKeptByHost(name)
  return (
    <Setting {...line} changed={form.isChanged(name)} locked={locked}>
      <OnOff
        name={name}
        on={isSwitchedOn(name, form.text(name))}
        disabled={locked}
        onChange={on => form.set({ [name]: on ? '1' : '0' })}
      >
        {tag}
      </OnOff>
    </Setting>
  )
}

/** An emptied field goes back to the number that it held, so that what stands there is what holds. */
export function NumberSetting({ name, ...line }: Line<NumberKey>) {
  const form = useForm()
  const { least, most, decimals } = rangeOf(name)
  const shown = Number(form.text(name, defaultOf(name)).replace(',', '.'))
  return (
    <Setting {...line} changed={form.isChanged(name)}>
      <NumberInput
        ariaLabel={typeof line.title === 'string' ? line.title : name}
        data-setting={name}
        value={shown}
        min={least}
        max={most}
        decimals={decimals}
        onValueChange={number => number !== shown && form.set({ [name]: String(number) })}
      />
    </Setting>
  )
}

type Choices<Key extends ChoiceKey> = {
  options: readonly (readonly [value: AllowedFor<Key>, label: string])[]
  /** Shown while nothing is chosen, where that isn't simply the default. */
  usually?: AllowedFor<Key>
}

export function SelectSetting<Key extends ChoiceKey>({ name, options, usually, ...line }: Line<Key> & Choices<Key>) {
  const form = useForm()
  return (
    <Setting {...line} changed={form.isChanged(name)}>
      <Select name={name} options={options} usually={usually} />
    </Setting>
  )
}

function Select({
  name,
  options,
  usually = defaultOf(name),
}: {
  name: SettingKey
  options: Options
  usually?: string
}) {
  const form = useForm()
  const value = form.text(name, usually)
  return (
    <select
      className="input"
      name={name}
      value={value}
      disabled={useKeptByHost(name)}
      onChange={event => form.set({ [name]: event.target.value })}
    >
      {/* An older program may have stored what is offered no more. */}
      {!options.some(([known]) => known === value) && <option value={value}>{value}</option>}
      {options.map(([value, label]) => (
        <option key={value} value={value}>
          {label}
        </option>
      ))}
    </select>
  )
}

type FieldLine = { name: SettingKey; label: string; hint?: ReactNode; wide?: boolean }

/** Label over control, for what is written rather than switched. */
function FieldLine({ name, label, hint, wide, children }: FieldLine & { children: ReactNode }) {
  const form = useForm()
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the control is among the children.
    <label className={wide ? 'field wide' : 'field'} data-changed={form.isChanged(name) || undefined}>
      {label}
      {children}
      {hint && <small>{hint}</small>}
    </label>
  )
}

type TextFieldProps = FieldLine &
  Pick<ComponentProps<'input'>, 'type' | 'inputMode' | 'maxLength' | 'placeholder'> & {
    /** Shown while the setting itself is empty. */
    otherwise?: string
    /** What is kept of the typed text. */
    clean?(typed: string): string
    rows?: number
  }

export function TextField({
  otherwise,
  clean = typed => typed,
  rows,
  name,
  label,
  hint,
  wide,
  ...field
}: TextFieldProps) {
  const form = useForm()
  // While somebody writes, an emptied field stays empty.
  const [typed, setTyped] = useState<string | null>(null)
  const control = {
    className: 'input',
    name,
    autoComplete: 'off',
    value: typed ?? form.text(name, otherwise),
    onBlur: () => setTyped(null),
    onChange(event: { target: { value: string } }) {
      const text = clean(event.target.value)
      setTyped(text)
      form.set({ [name]: text })
    },
  }
  return (
    <FieldLine name={name} label={label} hint={hint} wide={wide}>
      {rows ? <textarea {...control} rows={rows} placeholder={field.placeholder} /> : <input {...control} {...field} />}
    </FieldLine>
  )
}

export function SelectField({ options, usually, ...line }: FieldLine & { options: Options; usually?: string }) {
  return (
    <FieldLine {...line}>
      <Select name={line.name} options={options} usually={usually} />
    </FieldLine>
  )
}
