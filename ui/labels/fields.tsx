/*
 * Controls that each bind one field of a label configuration to an input, a choice list or a
 * switch. A control reads its value from the config under the given name and hands back an object
 * holding that name alone, so it keeps no copy of the value. Whoever supplies the config and edit
 * pair decides how the change is merged.
 */
import type { ReactNode } from 'react'
import { textOf } from '../../common/fields'
import type { LabelConfig, LabelLayout } from '../../common/printing/labels'
import { Switch } from '../shell/kit/choices/Switch'
import { ChoiceField } from '../shell/kit/fields/ChoiceField'
import { Field } from '../shell/kit/fields/Field'
import { cleanNumberText } from '../shell/kit/fields/number-text'
import { TypedInput } from '../shell/kit/fields/TypedInput'

export type EditConfig = { config: LabelConfig; edit(changes: Partial<LabelConfig>): void }

/** A length or a count as typed: what is sound is known where the labels are drawn, and an empty one has a meaning. */
export function Measure({
  of: { config, edit },
  name,
  label,
  placeholder,
}: {
  of: EditConfig
  /**
   * The mode is left out because it is picked from a list, not typed.
   */
  name: Exclude<keyof LabelLayout, 'mode'>
  label: string
  placeholder?: string
}) {
  // Shown with a decimal comma, so 2.5 reads "2,5".
  const value = textOf(config[name]).replace('.', ',')
  return (
    <Field label={label}>
      <TypedInput<string>
        frame="input"
        placeholder={placeholder}
        written={value}
        typing={{
          value,
          plain: () => value,
          clean: cleanNumberText,
          // Nothing is parsed here, so the config can hold text such as "40" instead of 40, and an
          // emptied field stays distinct from 0.
          read: typed => typed,
          onValue: typed => edit({ [name]: typed }),
        }}
      />
    </Field>
  )
}

export const Choice = <Name extends 'mode' | 'template' | 'priceSize'>({
  of: { config, edit },
  name,
  label,
  choices,
}: {
  of: EditConfig
  name: Name
  label: string
  choices: readonly (readonly [LabelConfig[Name], string])[]
}) => (
  <ChoiceField<LabelConfig[Name]>
    label={label}
    value={config[name]}
    choices={choices}
    onChange={value => edit({ [name]: value })}
  />
)

export const Shown = ({
  of: { config, edit },
  name,
  children,
}: {
  of: EditConfig
  name: 'showCompany' | 'showPrice' | 'showBarcode' | 'showSku' | 'showCategory' | 'showPromotion'
  children: ReactNode
}) => (
  <Switch checked={config[name]} onChange={on => edit({ [name]: on })}>
    {children}
  </Switch>
)
