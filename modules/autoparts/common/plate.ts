import { textOf } from '../../../common/fields'

/** A plate as it is stored and compared: "rst-4e27" is RST4E27. */
export const plateOf = (value: unknown): string =>
  textOf(value)
    .slice(0, 10)
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '')

/** Every plate has seven signs; with fewer nobody asks for it outside the shop. */
export const plateLength = 7

/** As it stands on the car: "RST-4E27". */
export function plateText(value: unknown): string {
  const plate = plateOf(value)
  return plate.length === plateLength ? `${plate.slice(0, 3)}-${plate.slice(3)}` : plate
}
