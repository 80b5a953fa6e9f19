import { type Fields, numberOf, textOf } from '../fields'
import { normalizedFractionOptions } from '../pricing/fractions'
import { decimals } from '../pricing/rounding'

/**
 * What the kitchen has to make: "Pizza • Grande", "Rum • Dose 50 ml". Size and portion stand in fields of their own; a
 * stored line knows its portion by its id alone, and the product says what it is called.
 */
export function dishName(name: string, line: Fields, product?: Fields | null): string {
  const parts = [line.variant_name ?? line.variantName, line.fraction_preset_label || portionOf(line, product)]
  return parts
    .map(textOf)
    .filter(part => part && !name.endsWith(` • ${part}`))
    .reduce((dish, part) => `${dish} • ${part}`, name)
}

/** What a ready-made portion is called: "Dose 50 ml". */
export function portionOf({ fraction_preset_id }: Fields, product?: Fields | null): string {
  const id = textOf(fraction_preset_id)
  if (!id || !product) return ''
  const portions = normalizedFractionOptions(product.fraction_options_json, product)
  return portions.find(portion => portion.id === id)?.label ?? ''
}

/** How much of a counter's dish the kitchen hasn't got yet. */
export const lackingInKitchen = ({ quantity, kitchen_quantity }: Fields): number =>
  Math.max(0, decimals(numberOf(quantity) - numberOf(kitchen_quantity), 3))

/** Whether the kitchen has all of a table's dish on paper. Rows from before that was kept say nothing, and it has them. */
export const isInKitchen = ({ quantity, kitchen_quantity }: Fields): boolean =>
  kitchen_quantity === null || kitchen_quantity === undefined || numberOf(kitchen_quantity) >= numberOf(quantity)
