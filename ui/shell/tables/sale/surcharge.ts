/*
 * Adds a percentage to a row's price and takes it off again. Applying first restores the price
 * without surcharge, then computes the new one and stores the base beside it. The applied flag
 * tells whether that base counts, so flag, base and prices must change together.
 */
import { roundDecimals } from '../formats'

/** A product may cost more at the register than in the catalogue; its row then remembers the price without. */
export type SurchargedRow = {
  price?: unknown
  pos_surcharge_enabled?: unknown
  pos_surcharge_percent?: unknown
  product_surcharge_applied?: unknown
  product_surcharge_percent?: unknown
  surcharge_base_unit_price?: unknown
  [field: string]: unknown
}

/**
 * The percentage is returned even when it is not enabled, so callers must look at both.
 */
export function productSurcharge(row: SurchargedRow): { enabled: boolean; percent: number } {
  const percent = Number(row.pos_surcharge_percent) || 0
  return { enabled: Number(row.pos_surcharge_enabled) === 1 && percent > 0 && percent <= 1000, percent }
}

/**
 * Rounding to eight places removes binary noise: 3 plus 10% is 3.3, not 3.3000000000000003.
 */
export const applySurchargePercent = (price: unknown, percent: number): number =>
  roundDecimals((Number(price) || 0) * (1 + percent / 100), 8)

const atPrice = (price: number) => ({ price, unit_price: price, effective_price: price })

export function removeProductSurcharge<Row extends SurchargedRow>(row: Row): Row {
  // A row without surcharge is returned as the same object, not as a copy.
  if (!row.product_surcharge_applied) return row
  const base = Number(row.surcharge_base_unit_price ?? row.price) || 0
  return {
    ...row,
    ...atPrice(base),
    surcharge_base_unit_price: base,
    product_surcharge_applied: false,
    product_surcharge_percent: 0,
  }
}

/** Always starts from the price without surcharge, so that applying twice never adds up. */
export function applyProductSurcharge<Row extends SurchargedRow>(row: Row, apply = true): Row {
  const plain = removeProductSurcharge(row)
  const { enabled, percent } = productSurcharge(row)
  if (!apply || !enabled) return plain
  const base = Number(plain.price) || 0
  return {
    ...plain,
    ...atPrice(applySurchargePercent(base, percent)),
    surcharge_base_unit_price: base,
    product_surcharge_applied: true,
    product_surcharge_percent: percent,
  }
}
