import { updateDraft, usePos } from '../../pos/state'
import { Field } from '../../shell/kit/fields/Field'
import { useOffer } from './offer'

/** Who brings the order, where the shop has said who drives for it. */
export function DriverField() {
  const drivers = useOffer(offer => offer.drivers)
  const chosen = usePos(({ draft }) => draft.deliveryDriverId)
  if (!drivers.length) return null
  return (
    <Field label="Motoboy">
      <select
        className="input"
        value={chosen}
        onChange={event => updateDraft({ deliveryDriverId: event.target.value })}
      >
        <option value="">Definir depois</option>
        {drivers.map(({ id, name }) => (
          <option key={id} value={id}>
            {name}
          </option>
        ))}
      </select>
    </Field>
  )
}
