/** A stored plate as `plateOf` writes it: older records have the dash that people type. */
export const storedPlate = (column: string): string => `replace(replace(upper(${column}), '-', ''), ' ', '')`
