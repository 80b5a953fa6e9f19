/*
 * Lets the user choose, swap or remove a quote's vehicle and edit its plate, mileage, VIN and
 * notes. The vehicle itself belongs to the parent: each change goes up through onChange as a whole
 * object, or as null on removal. Kept here are only whether the search is open and whether the
 * user has opened or closed it by hand, which decides where the focus goes.
 */
import './vehicle.css'
import { ArrowLeftRight } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import type { Fields } from '../../../../common/fields'
import { digitsOf } from '../../../../common/text'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { Field } from '../../../../ui/shell/kit/fields/Field'
import { typedText } from '../../../../ui/shell/words/typed-text'
import { withModel } from '../finder/sale-vehicle'
import { ModelSearch } from './ModelSearch'
import { VehicleBadge } from './VehicleBadge'

/** The vehicle that a quote is for, where it is for one. */
export function QuoteVehicleEditor({
  vehicle,
  onChange,
}: {
  vehicle: Fields | null
  onChange(vehicle: Fields | null): void
}) {
  const [searching, search] = useState(!vehicle)
  // A new quote begins with its customer: only who asks for another vehicle is led to the search.
  const byHand = useRef(false)
  // The ref is set before the state, so the render that follows already reads it as true and
  // ModelSearch opens with the focus. Every opening and closing by the user has to go through
  // here; calling search alone would leave the focus where it was.
  const openSearch = (open: boolean) => {
    byHand.current = true
    search(open)
  }
  const plate = useRef<HTMLInputElement>(null)
  // After a pick closes the search, typing goes on in the plate. The effect runs once the new
  // render is in the page, when the plate input of a first vehicle exists as well. On mount byHand
  // is still false, so a quote that opens with a vehicle takes no focus.
  useEffect(() => {
    if (!searching && byHand.current) plate.current?.focus()
  }, [searching])
  // The change is laid over the present vehicle, so editing the plate keeps mileage, VIN and
  // notes. An emptied mileage becomes 0, since Number of an empty text is 0, and the field shows 0
  // as blank again.
  const edit = (change: Fields) => onChange({ ...(vehicle ?? { vehicleType: 'car' }), ...change })
  return (
    <div className="vehicle-quote">
      {vehicle && (
        <div className="vehicle-named">
          <VehicleBadge
            vehicle={vehicle}
            onRemove={() => {
              // With the vehicle gone the badge and the fields disappear, so the search is opened
              // as the one thing left to work with.
              onChange(null)
              openSearch(true)
            }}
          />
          <Button icon={ArrowLeftRight} onClick={() => openSearch(!searching)}>
            Trocar veículo
          </Button>
        </div>
      )}
      {searching && (
        <ModelSearch
          focused={byHand.current}
          vehicle={vehicle}
          onPick={row => {
            const chosen = withModel(vehicle ?? {}, row)
            // The label is replaced along with the model because the badge shows a label before
            // make and model; an old one would go on naming the previous vehicle.
            onChange({ ...chosen, label: chosen.description })
            openSearch(false)
          }}
        />
      )}
      {vehicle && (
        <div className="fields">
          <Field label="Placa">
            <input
              ref={plate}
              className="input"
              autoComplete="off"
              placeholder="ABC1D23"
              value={typedText(vehicle.plate)}
              onChange={event => edit({ plate: event.target.value.toUpperCase().slice(0, 8) })}
            />
          </Field>
          <Field label="Quilometragem">
            <input
              className="input"
              autoComplete="off"
              inputMode="numeric"
              placeholder="Km atual"
              value={vehicle.mileage ? String(vehicle.mileage) : ''}
              onChange={event => edit({ mileage: Number(digitsOf(event.target.value).slice(0, 7)) })}
            />
          </Field>
          <Field label="Chassi / VIN">
            <input
              className="input"
              autoComplete="off"
              data-codes
              value={typedText(vehicle.vin)}
              onChange={event => edit({ vin: event.target.value.toUpperCase().slice(0, 32) })}
            />
          </Field>
          <Field label="Observação do veículo" full>
            <input
              className="input"
              autoComplete="off"
              placeholder="Defeito relatado, lado da peça, observações..."
              value={typedText(vehicle.notes)}
              onChange={event => edit({ notes: event.target.value })}
            />
          </Field>
        </div>
      )}
    </div>
  )
}
