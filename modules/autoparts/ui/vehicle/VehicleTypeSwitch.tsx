/*
 * Offers the vehicle types as a segmented control, whose value is held by the parent.
 */
import { Icon } from '../../../../ui/shell/kit/buttons/Icon'
import { Segmented } from '../../../../ui/shell/kit/choices/Segmented'
import type { VehicleType } from '../../common/vehicle'
import { vehicleTypeOptions } from './words'

/** Cars, motorcycles or trucks. One kind alone is no choice. */
export function VehicleTypeSwitch({
  value,
  allowed,
  onChange,
}: {
  value: VehicleType
  /** Without it all three. */
  allowed?: readonly VehicleType[]
  onChange(type: VehicleType): void
}) {
  // The order comes from vehicleTypeOptions, not from allowed: a list of truck and car still shows
  // car first. An empty list leaves no choices, unlike an absent one.
  const choices = vehicleTypeOptions
    .filter(({ code }) => !allowed || allowed.includes(code))
    .map(({ code, icon, plural }) => ({
      value: code,
      label: (
        <>
          <Icon of={icon} />
          <span data-extra>{plural}</span>
        </>
      ),
    }))
  return <Segmented label="Tipo de veículo" choices={choices} value={value} onChange={onChange} />
}
