import { roundCurrency } from '../../../../common/money'
import { roundDecimals } from '../formats'

/* Bottles and crates that come back: a line of the sale charges for those that the customer did not bring. */

type CartLine = {
  id?: unknown
  variant_id?: unknown
  line_key?: unknown
  returnable_charge?: unknown
  price?: unknown
  quantity?: unknown
}

const CHARGE_PREFIX = 'returnable-charge:'

export const isReturnableCharge = (line: CartLine): boolean =>
  Number(line.returnable_charge) === 1 || String(line.line_key ?? '').startsWith(CHARGE_PREFIX)

export const cartLineKey = (line: CartLine, position: number): string =>
  String(line.line_key || [line.id, line.variant_id, position].map(part => part ?? '').join(':'))

export const returnableChargeKey = (containerId: unknown): string => CHARGE_PREFIX + (containerId || 'unknown')

const atLeastSome = (value: unknown) => Math.max(0.000001, Number(value ?? 1) || 0)

export const containersOwed = (quantity: unknown, returnQuantity: unknown): number =>
  roundDecimals(atLeastSome(quantity) * atLeastSome(returnQuantity))

export const returnableChargeTotal = (lines: readonly CartLine[]): number =>
  roundCurrency(
    lines
      .filter(isReturnableCharge)
      .reduce((total, line) => total + (Number(line.price) || 0) * (Number(line.quantity) || 0), 0),
  )
