import { useState } from 'react'
import { type Fields, textOf } from '../../../common/fields'
import { MenuEntry } from '../../shell/kit/choices/MenuEntry'
import { PopupPanel } from '../../shell/kit/choices/PopupPanel'

type Option = { value: string; label: string; hint: string }

const optionOf = (option: Fields, at: number): Option => ({
  value: textOf(option.value ?? option.id ?? option.code ?? at),
  label: textOf(option.label ?? option.name ?? option.value ?? 'Opção'),
  hint: textOf(option.hint),
})

/** What was chosen, in a word or two. */
function choiceText(options: readonly Option[], values: readonly string[], allLabel: string): string {
  if (values.length === 0) return allLabel
  const only = values.length === 1 && (options.find(({ value }) => value === values[0])?.label ?? '1 selecionado')
  return only || `${values.length} selecionados`
}

/** Several of a list, or all of it: nothing chosen leaves nobody out. Each press counts at once. */
export function ReportMultiSelect({
  label,
  allLabel,
  options,
  values: chosen,
  onChange,
}: {
  label: string
  allLabel: string
  /** Records with `value`, `id` or `code`, with `label` or `name`, and maybe a `hint`. */
  options: readonly Fields[]
  values: readonly (string | number)[]
  onChange(values: string[]): void
}) {
  const [open, setOpen] = useState(false)
  const values = chosen.map(String)
  const choices = options.map(optionOf).filter(({ value }) => value)
  const entry = (words: string, hint: string, on: boolean, next: string[]) => (
    <MenuEntry key={words + hint} small={hint} aria-pressed={on} onClick={() => onChange(next)}>
      {words}
    </MenuEntry>
  )
  return (
    <div className="many">
      <PopupPanel
        label={
          <span className="two">
            <small>{label}</small>
            {choiceText(choices, values, allLabel)}
          </span>
        }
        name={label}
        className="menu"
        open={open}
        onOpen={setOpen}
      >
        {entry(allLabel, 'Sem limitar este filtro', values.length === 0, [])}
        {choices.map(({ value, label, hint }) => {
          const on = values.includes(value)
          return entry(label, hint, on, on ? values.filter(other => other !== value) : [...values, value])
        })}
      </PopupPanel>
    </div>
  )
}
