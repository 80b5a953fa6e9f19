/*
 * Draws the choices of one kitchen printer slot: the printer and the width of its roll. It keeps
 * no state of its own. The values shown come from `config`, and a selection goes up through
 * `onChange` as a partial config whose key is built from the slot; the merged config then comes
 * back down as props.
 */
import type { ReactNode } from 'react'
import { Field } from '../../shell/kit/fields/Field'
import type { KitchenConfig, Slot } from './KitchenPrinterSettings'

type Props = {
  slot: Slot
  config: KitchenConfig
  /**
   * True when the printer or the width of this slot differs from what is stored. With a printer
   * chosen, it also brings up the note to save before testing.
   */
  changed: boolean
  onChange(changes: Partial<KitchenConfig>): void
  /** Its test. */
  children: ReactNode
}

export function KitchenPrinter({ slot, config, changed, onChange, children }: Props) {
  const { printers } = config
  // Slot '2' reads `printer2` here and `printer2Width` below, so the field names in the config
  // must keep this pattern.
  const chosen = config[`printer${slot}`]
  // Both slots offer the same two widths; only the order differs, and the selected one still comes
  // from the config.
  const widths = slot === '1' ? (['80', '58'] as const) : (['58', '80'] as const)
  return (
    <fieldset className="kitchen-printer" data-changed={changed || undefined}>
      <small className="quiet">IMPRESSORA {slot}</small>
      <Field label="Impressora">
        <select
          className="input"
          value={chosen}
          onChange={event => onChange({ [`printer${slot}`]: event.target.value })}
        >
          <option value="">Não usar</option>
          {/* Switched off or taken away, it stays chosen. */}
          {chosen && !printers.some(({ name }) => name === chosen) && <option>{chosen}</option>}
          {printers.map(({ name, displayName, isDefault }) => (
            <option key={name} value={name}>
              {displayName || name}
              {isDefault && ' • padrão'}
            </option>
          ))}
        </select>
      </Field>
      <Field label="Bobina">
        <select
          className="input"
          value={config[`printer${slot}Width`]}
          onChange={event => onChange({ [`printer${slot}Width`]: event.target.value })}
        >
          {widths.map(width => (
            <option key={width} value={width}>
              {width} mm
            </option>
          ))}
        </select>
      </Field>
      <div className="check">
        {children}
        {changed && chosen && <small className="quiet">Salve antes de testar: o teste sai na impressora salva.</small>}
      </div>
    </fieldset>
  )
}
