/*
 * Shows one row of a catalogue refresh with a checkbox, a preview photo and selects for the title
 * and photo to take over. It holds no state: a change goes to the parent as a copy of the whole
 * choice with one field replaced, and shows once it comes back as a prop. Without a choice, or
 * when nothing was found, a status text stands in place of the selects.
 */
import { Check } from '../../shell/kit/choices/Check'
import { Field } from '../../shell/kit/fields/Field'
import { ProductPhoto } from '../products/ProductPhoto'
import type { RefreshChoice, RefreshRow } from './refresh-run'

/** What was found for one product, to choose from. */
export function RefreshLine({
  row,
  choice,
  disabled,
  onChange,
}: {
  row: RefreshRow
  /** Gone once it was applied: what holds now must be looked up anew. */
  choice: RefreshChoice | undefined
  disabled: boolean
  onChange(choice: RefreshChoice): void
}) {
  // The preview follows the select: with choice.photo at 1 it shows row.photos[1], with -1 or no
  // choice the picture the product has now. An index past the end of the list gives undefined, not
  // an exception.
  const photo = choice && choice.photo >= 0 ? row.photos[choice.photo]?.image_path : row.image_path
  return (
    <li>
      <Check
        aria-label={`Atualizar ${row.name}`}
        checked={!!choice?.enabled}
        disabled={!choice || !row.found || disabled}
        onChange={enabled => choice && onChange({ ...choice, enabled })}
      />
      <ProductPhoto product={{ image_path: photo }} />
      <span className="two">
        {row.name}
        <small>{row.barcode}</small>
      </span>
      {row.found && choice ? (
        <>
          <Field label="Novo título">
            <select
              className="input"
              disabled={disabled}
              value={choice.title}
              onChange={event => onChange({ ...choice, title: Number(event.target.value) })}
            >
              <option value={-1}>Manter título atual</option>
              {row.titles.map(({ name, source }, at) => (
                <option key={name} value={at}>
                  {name} — {source}
                </option>
              ))}
            </select>
          </Field>
          <Field label="Foto">
            <select
              className="input"
              disabled={disabled}
              value={choice.photo}
              onChange={event => onChange({ ...choice, photo: Number(event.target.value) })}
            >
              <option value={-1}>Manter foto atual</option>
              {row.photos.map(({ id, source }, at) => (
                <option key={id} value={at}>
                  Foto {at + 1} — {source}
                </option>
              ))}
            </select>
          </Field>
        </>
      ) : (
        <small>{row.found ? 'Atualizado' : row.message || 'Não encontrado nas bases disponíveis.'}</small>
      )}
    </li>
  )
}
