type CartLine = { line_key?: unknown; returnable_charge?: unknown }

/** Bottles and crates that come back: this line charges for those that the customer did not bring. */
export const isReturnableCharge = (line: CartLine): boolean =>
  Number(line.returnable_charge) === 1 || String(line.line_key ?? '').startsWith('returnable-charge:')
