/*
 * Form for entering a new vehicle or changing a listed one. The fields are held as text while
 * somebody types; typedOf turns a stored vehicle into that text, and save turns years and doors
 * back into numbers. Most inputs are drawn from two lists of line descriptions by one function.
 * After a successful save the dialog closes and the store's counter makes the vehicle list load
 * again; after a failure it stays open with what was typed.
 */
import { useState } from 'react'
import type { Fields } from '../../../../common/fields'
import { digitsOf } from '../../../../common/text'
import { rendererApi } from '../../../../ui/shell/client'
import { errorMessage } from '../../../../ui/shell/error-message'
import { Dialog, DialogActions } from '../../../../ui/shell/kit/dialogs/Dialog'
import { ChoiceField } from '../../../../ui/shell/kit/fields/ChoiceField'
import { Field } from '../../../../ui/shell/kit/fields/Field'
import { leadThroughForm } from '../../../../ui/shell/kit/fields/next-field'
import { Notice } from '../../../../ui/shell/kit/notices/Notice'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import { transmissions } from '../../common/fitment'
import type { VehicleType } from '../../common/vehicle'
import type { ListedVehicle } from '../../main/records'
import { inCapitals } from '../parts/fields'
import { VehicleTypeSwitch } from '../vehicle/VehicleTypeSwitch'
import { typeOfVehicle } from '../vehicle/words'
import { vehiclesChanged } from './store'

/**
 * Numbers start as empty text too, because the inputs work on strings. The cast keeps vehicleType
 * from widening to a plain string in the type derived below.
 */
const blankManualVehicle = {
  vehicleType: 'car' as VehicleType,
  make: '',
  model: '',
  version: '',
  yearStart: '',
  yearEnd: '',
  engine: '',
  fuel: '',
  transmission: '',
  doors: '',
  traction: '',
  chassisStart: '',
  chassisEnd: '',
  notes: '',
}
/**
 * Derived from the blank vehicle, so a field added there must also be supplied by typedOf, or the
 * compiler complains.
 */
type Typed = typeof blankManualVehicle
/**
 * The names whose value is text, which lets one input function read and write each of them.
 */
type Text = Exclude<keyof Typed, 'vehicleType'>

/**
 * Shows 0 as an empty field; on saving, Number('') gives 0 again, so an unknown year or door count
 * survives an edit unchanged.
 */
const figure = (value: number) => (value ? String(value) : '')

function typedOf(vehicle: ListedVehicle): Typed {
  const { make, model, version, engine, fuel } = vehicle
  return {
    ...{ make, model, version, engine, fuel },
    vehicleType: typeOfVehicle(vehicle),
    yearStart: figure(vehicle.year_start),
    yearEnd: figure(vehicle.year_end),
    transmission: vehicle.transmission ?? '',
    doors: figure(vehicle.doors),
    traction: vehicle.traction ?? '',
    chassisStart: vehicle.chassis_start ?? '',
    chassisEnd: vehicle.chassis_end ?? '',
    notes: vehicle.notes ?? '',
  }
}

/**
 * The empty code stands for a transmission that is not known, matching the empty text that typedOf
 * makes of null.
 */
const transmissionChoices = [['', 'Não informado'], ...transmissions] as const

/**
 * Cuts after four digits, so a fifth one has no effect: 20125 stays 2012.
 */
const year = (typed: string) => digitsOf(typed).slice(0, 4)

/**
 * Whatever is described here besides name, label and clean is spread onto the input, so a new
 * member has to be a valid input attribute or be taken out in line first.
 */
type Line = { name: Text; label: string; placeholder?: string; required?: true; clean?(typed: string): string }

/**
 * Two lists, because the choice of transmission is drawn between them.
 */
const beforeTransmission: Line[] = [
  { name: 'make', label: 'Montadora', required: true },
  { name: 'model', label: 'Modelo', required: true },
  { name: 'version', label: 'Versão', placeholder: 'Ex.: 1.6 Flex, EXL, ABS' },
  { name: 'yearStart', label: 'Ano inicial', clean: year },
  { name: 'yearEnd', label: 'Ano final', clean: year },
  { name: 'engine', label: 'Motor' },
  { name: 'fuel', label: 'Combustível' },
]
const afterTransmission: Line[] = [
  { name: 'doors', label: 'Portas', clean: digitsOf },
  { name: 'traction', label: 'Tração', placeholder: '4x2, 4x4, AWD' },
  { name: 'chassisStart', label: 'Chassi inicial', clean: inCapitals },
  { name: 'chassisEnd', label: 'Chassi final', clean: inCapitals },
]

/** A vehicle that the price table lacks, or what the shop knows better than the table. */
export function VehicleDialog({
  vehicle,
  type,
  onClose,
}: {
  /** Missing for a new one. */
  vehicle?: ListedVehicle
  /**
   * Used for a new vehicle only; a listed one brings its own kind.
   */
  type: VehicleType
  onClose(): void
}) {
  // Read once, when the dialog is mounted. A vehicle prop that changes later does not overwrite
  // what was typed.
  const [typed, setTyped] = useState<Typed>(() =>
    vehicle ? typedOf(vehicle) : { ...blankManualVehicle, vehicleType: type },
  )
  const [state, setState] = useState({ busy: false, error: '' })
  // Merges into the latest state rather than the rendered one, so edits that follow closely do not
  // undo each other.
  const edit = (change: Partial<Typed>) => setTyped(known => ({ ...known, ...change }))

  async function save() {
    setState({ busy: true, error: '' })
    // The numbers come after the spread and so replace the texts of the same name. The id goes
    // along only for a listed vehicle, together with features_json, which has no field here and is
    // sent back as it came.
    const sent: Fields = {
      ...typed,
      yearStart: Number(typed.yearStart),
      yearEnd: Number(typed.yearEnd),
      doors: Number(typed.doors),
      ...(vehicle && { id: vehicle.id, features_json: vehicle.features_json }),
    }
    try {
      await rendererApi.invoke('autoparts:vehicles:save', sent)
      // Closes only after the save has succeeded. Busy is not reset on this path, since the parent
      // takes the dialog away.
      onClose()
      vehiclesChanged()
      notify('Veículo salvo no catálogo.')
    } catch (failure) {
      setState({ busy: false, error: errorMessage(failure) })
    }
  }

  // The numeric keyboard depends on clean being the very function year or digitsOf; wrapped in
  // another function, it would no longer match.
  const line = ({ name, label, clean = typed => typed, ...input }: Line) => (
    <Field key={name} label={label}>
      <input
        className="input"
        autoComplete="off"
        inputMode={clean === year || clean === digitsOf ? 'numeric' : undefined}
        {...input}
        value={typed[name]}
        onChange={event => edit({ [name]: clean(event.target.value) })}
      />
    </Field>
  )

  // A stored transmission that is not among the known codes is added as a choice of its own, so it
  // can still be shown and kept.
  return (
    <Dialog
      title={vehicle ? 'Editar veículo' : 'Novo veículo'}
      wide
      className="vehicle-form"
      busy={state.busy}
      initialFocus="input"
      onKeyDown={leadThroughForm}
      onClose={onClose}
      onSubmit={save}
      actions={
        <DialogActions busy={state.busy} onCancel={onClose}>
          Salvar veículo
        </DialogActions>
      }
    >
      <VehicleTypeSwitch value={typed.vehicleType} onChange={vehicleType => edit({ vehicleType })} />
      <div className="fields">
        {beforeTransmission.map(line)}
        <ChoiceField
          label="Câmbio"
          value={typed.transmission}
          choices={
            transmissionChoices.some(([code]) => code === typed.transmission)
              ? transmissionChoices
              : [...transmissionChoices, [typed.transmission, typed.transmission]]
          }
          onChange={transmission => edit({ transmission })}
        />
        {afterTransmission.map(line)}
        <Field label="Observações" full>
          <textarea
            className="input"
            rows={3}
            placeholder="Equipamentos, restrições e observações do catálogo"
            value={typed.notes}
            onChange={event => edit({ notes: event.target.value })}
          />
        </Field>
      </div>
      <Notice type="error">{state.error}</Notice>
    </Dialog>
  )
}
