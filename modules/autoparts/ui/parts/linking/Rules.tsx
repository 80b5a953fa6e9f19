/*
 * The form for the technical conditions sent along with new links, and its blank starting record.
 * The fields hold no values themselves: they read and edit the record supplied by the
 * RecordContext around them, so they must be rendered inside one.
 */
import { digitsOf } from '../../../../../common/text'
import { leadToNextField } from '../../../../../ui/shell/kit/fields/next-field'
import { SelectField, TextField } from '../../../../../ui/shell/kit/record/fields'
import { inCapitals, RestrictionsField } from '../fields'

/**
 * Blank texts set no condition, as the 'Qualquer' choice for the transmission shows. The status
 * alone starts filled, as confirmed. Features have no field here and go along as an empty list,
 * while notes are filled by the restrictions field, which writes both.
 */
export const noRules = {
  ...{ position: '', engine: '', fuel: '', transmission: '', doors: '', traction: '' },
  ...{ chassisStart: '', chassisEnd: '', features: [], restrictions: '', compatibilityStatus: 'confirmed', notes: '' },
}

/** What is said of every new link. */
export const Rules = () => (
  // biome-ignore lint/a11y/noStaticElementInteractions: the keys belong to the fields inside.
  <div className="fields" onKeyDown={leadToNextField}>
    <TextField name="position" label="Posição" placeholder="Dianteira, traseira, direita..." />
    <SelectField
      name="compatibilityStatus"
      label="Conferência"
      options={[
        ['confirmed', 'Confirmada'],
        ['check', 'Exige conferência'],
        ['incompatible', 'Incompatível'],
      ]}
    />
    <RestrictionsField label="Restrições" />
    <TextField name="engine" label="Motor" />
    <TextField name="fuel" label="Combustível" />
    <SelectField
      name="transmission"
      label="Câmbio"
      options={[
        ['', 'Qualquer'],
        ['manual', 'Manual'],
        ['automatic', 'Automático'],
        ['cvt', 'CVT'],
      ]}
    />
    <TextField name="doors" label="Portas" inputMode="numeric" clean={digitsOf} />
    <TextField name="traction" label="Tração" />
    <TextField name="chassisStart" label="Chassi inicial" clean={inCapitals} />
    <TextField name="chassisEnd" label="Chassi final" clean={inCapitals} />
  </div>
)
