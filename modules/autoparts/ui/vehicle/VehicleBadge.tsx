/*
 * Shows a vehicle's icon, type and one-line name, with a remove button only where the caller
 * passes onRemove.
 */
import './vehicle.css'
import { X } from 'lucide-react'
import type { Fields } from '../../../../common/fields'
import { Icon } from '../../../../ui/shell/kit/buttons/Icon'
import { IconButton } from '../../../../ui/shell/kit/buttons/IconButton'
import { typeOfVehicle, vehicleDisplayLabel, vehicleTypeIcon, vehicleTypeName } from './words'

/** The vehicle that something is for, and the way to take it away. */
export function VehicleBadge({ vehicle, onRemove }: { vehicle: Fields; onRemove?(): void }) {
  // Read from vehicle_type or else vehicleType, so catalog rows and quote forms both work here.
  // Icon and name use the same result and cannot disagree.
  const type = typeOfVehicle(vehicle)
  return (
    <div className="vehicle-badge">
      <Icon of={vehicleTypeIcon(type)} />
      <span className="grow">
        <small className="muted">{vehicleTypeName(type)}</small> {vehicleDisplayLabel(vehicle)}
      </span>
      {onRemove && <IconButton icon={X} label="Remover veículo" onClick={onRemove} />}
    </div>
  )
}
