/*
 * Draws the checkboxes for the whole copy and its parts, with the ticks taken from the parent's
 * list.
 */
import { Check } from '../../../shell/kit/choices/Check'
import { Head } from '../../../shell/kit/figures/Head'
import { type restoreOptions, wholeCopy } from './restore-choice'

/** The whole copy, or the parts of it that are missed. */
export function RestoreScopeDialog({
  options,
  chosen,
  onToggle,
}: {
  options: typeof restoreOptions
  chosen: readonly string[]
  /**
   * Gets the pressed value, not the new state: pressing one choice may clear others, and that is
   * worked out by whoever holds `chosen`.
   */
  onToggle(value: string): void
}) {
  return (
    <fieldset className="restore-scope">
      <Head
        title="O que deseja restaurar?"
        below="Escolha tudo ou somente os módulos necessários. Antes de aplicar, o PDV cria uma cópia preventiva."
      />
      {[wholeCopy, ...options].map(({ value, label, description }) => (
        <Check key={value} checked={chosen.includes(value)} onChange={() => onToggle(value)}>
          <span className="two">
            {label}
            <small className="quiet">{description}</small>
          </span>
        </Check>
      ))}
    </fieldset>
  )
}
