import { type Fields, idOf, isSet, textOf } from '../fields'

export const containerChargeMark = 'returnable-charge:'

/** A line that charges for the container which the customer did not bring, beside the product that comes in it. */
export const isReturnableSaleCharge = (line: Fields): boolean =>
  isSet(line.returnable_charge ?? line.returnableCharge) ||
  textOf(line.line_key ?? line.lineKey).startsWith(containerChargeMark)

/** A line that a restaurant table already holds. */
export const isTableItem = (line: Fields): boolean => idOf(line.table_item_id ?? line.tableItemId) > 0
