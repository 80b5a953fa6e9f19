/*
 * Adds a product's optional percentage to a line, takes it off again and checks it against the
 * product's current settings. The line itself carries the state: a flag, the percentage used and
 * the price before the surcharge, from which removal restores the price. The functions return new
 * objects or the line they were given and do not change it.
 */
import { type Fields, isSet, numberOf } from '../fields'
import { decimals } from './rounding'

/** The optional surcharge that a product carries at the till ("gelada", "embalagem"). */
export function surchargeConfig(product: Fields): { enabled: boolean; percent: number } {
  // A percentage outside the range, such as 0 or 1001, is reported as 0 and switches the surcharge
  // off even if the product has it enabled.
  const percent = Number(product.pos_surcharge_percent)
  const valid = Number.isFinite(percent) && percent > 0 && percent <= 1000
  return { enabled: isSet(product.pos_surcharge_enabled) && valid, percent: valid ? percent : 0 }
}

/**
 * Keeps eight decimals instead of cents: 0.99 with 5% is 1.0395.
 */
export const surchargePrice = (base: unknown, percent: unknown): number =>
  decimals(numberOf(base) * (1 + numberOf(percent) / 100), 8)

export function removeItemSurcharge<L extends Fields>(line: L): L {
  if (!line.product_surcharge_applied) return line
  // A missing or zero base falls back to the current price.
  const price = numberOf(line.surcharge_base_unit_price || line.price)
  return {
    ...line,
    price,
    unit_price: price,
    effective_price: price,
    surcharge_base_unit_price: price,
    product_surcharge_applied: false,
    product_surcharge_percent: 0,
  }
}

/** Always by the percent that the product has now, never by one that somebody chose. */
export function applyItemSurcharge<L extends Fields>(line: L, enabled = true): L {
  // Taking the old surcharge off first keeps it from compounding: 21.89 raised by another 10%
  // would be 24.079 instead of 21.89.
  const plain = removeItemSurcharge(line)
  const surcharge = surchargeConfig(plain)
  if (!enabled || !surcharge.enabled) return plain
  const base = numberOf(plain.price)
  const price = surchargePrice(base, surcharge.percent)
  return {
    ...plain,
    price,
    unit_price: price,
    effective_price: price,
    product_surcharge_applied: true,
    product_surcharge_percent: surcharge.percent,
    surcharge_base_unit_price: base,
  }
}

/** Refuses a line whose surcharge is no longer the product's. */
export function validateItemSurcharge(line: Fields, product: Fields): void {
  if (!line.product_surcharge_applied) return
  const { enabled, percent } = surchargeConfig(product)
  if (!enabled) throw new Error('O acréscimo deste produto foi desativado. Remova o acréscimo e confira a venda.')
  if (numberOf(line.product_surcharge_percent) !== percent)
    throw new Error('A porcentagem deste produto mudou. Remova e aplique novamente o acréscimo para conferir o total.')
  const base = numberOf(line.surcharge_base_unit_price)
  // Recomputes the price from the stored base, so a price edited after the surcharge went on is
  // refused, as is a base of zero or less.
  if (!(base > 0) || Math.abs(numberOf(line.price) - surchargePrice(base, percent)) > 0.000001)
    throw new Error('O valor do acréscimo está desatualizado. Aplique novamente no item antes de concluir.')
}
