/*
 * Draws the fields that describe how a part fits the chosen vehicles: position, confidence,
 * restrictions, engine, gearbox, chassis range and equipment. Named fields stand for one value of
 * the record, while the equipment boxes share a single list of codes and write it through `edit`.
 * It has to be drawn inside a record context that holds the application, as Vehicles does with
 * OfApplication; directly under the product's record the same names would be read from and written
 * to the product.
 */
import { textOf } from '../../../../../common/fields'
import { Check } from '../../../../../ui/shell/kit/choices/Check'
import { SelectField, TextField } from '../../../../../ui/shell/kit/record/fields'
import { useRecord } from '../../../../../ui/shell/kit/record/record'
import { positions, tractions, transmissions, vehicleFeatures } from '../../../common/fitment'
import { inCapitals, RestrictionsField } from '../fields'

/** What is said of the chosen vehicles. The record here is the application alone. */
export function Application() {
  const { record, edit } = useRecord()
  // Anything but a list counts as no features. A change first takes the code out and then appends
  // it if ticked, so it can't stand there twice, and codes without a box are kept: from a and b,
  // clearing a leaves b, and ticking it again gives b, a.
  const features = Array.isArray(record.features) ? record.features.map(textOf) : []
  return (
    <div className="fields">
      <SelectField name="position" label="Posição" options={[['', 'Qualquer posição'], ...positions]} />
      <SelectField
        name="compatibilityStatus"
        label="Confiança"
        usual="confirmed"
        options={[
          ['confirmed', 'Compatibilidade confirmada'],
          ['check', 'Exige conferência'],
          ['incompatible', 'Incompatível / não vender'],
        ]}
      />
      <RestrictionsField
        label="Restrições e observações"
        placeholder="Ex.: somente versão com ABS; conferir chassi antes da venda"
      />
      <TextField name="engine" label="Motorização" placeholder="Ex.: 1.0/1.4 8V" />
      <TextField name="fuel" label="Combustível" placeholder="Flex, gasolina, diesel..." />
      <SelectField name="transmission" label="Câmbio" options={[['', 'Qualquer câmbio'], ...transmissions]} />
      <SelectField
        name="doors"
        label="Portas"
        options={[['', 'Qualquer'], ...['2', '3', '4', '5'].map(doors => [doors, `${doors} portas`] as const)]}
      />
      <SelectField name="traction" label="Tração" options={[['', 'Qualquer'], ...tractions]} />
      <TextField name="chassisStart" label="Chassi inicial" clean={inCapitals} />
      <TextField name="chassisEnd" label="Chassi final" clean={inCapitals} />
      <fieldset className="parts-features" aria-label="Equipamentos">
        {vehicleFeatures.map(([code, label]) => (
          <Check
            key={code}
            checked={features.includes(code)}
            onChange={on => edit({ features: [...features.filter(other => other !== code), ...(on ? [code] : [])] })}
          >
            {label}
          </Check>
        ))}
      </fieldset>
    </div>
  )
}
