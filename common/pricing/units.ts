import { textOf } from '../fields'

export type Dimension = 'unit' | 'volume' | 'weight' | 'length'
type Unit = { dimension: Dimension; base: string; factor: number }

/** Every unit that a recipe may name, and how much of its base unit one of it is. */
export const RECIPE_UNITS = {
  UN: { dimension: 'unit', base: 'UN', factor: 1 },
  ML: { dimension: 'volume', base: 'ML', factor: 1 },
  L: { dimension: 'volume', base: 'ML', factor: 1000 },
  G: { dimension: 'weight', base: 'G', factor: 1 },
  KG: { dimension: 'weight', base: 'G', factor: 1000 },
  M: { dimension: 'length', base: 'M', factor: 1 },
  CM: { dimension: 'length', base: 'M', factor: 0.01 },
  MM: { dimension: 'length', base: 'M', factor: 0.001 },
  PC: { dimension: 'unit', base: 'UN', factor: 1 },
  CX: { dimension: 'unit', base: 'UN', factor: 1 },
  PAC: { dimension: 'unit', base: 'UN', factor: 1 },
  PAR: { dimension: 'unit', base: 'UN', factor: 1 },
  JG: { dimension: 'unit', base: 'UN', factor: 1 },
  KIT: { dimension: 'unit', base: 'UN', factor: 1 },
} as const satisfies Record<string, Unit>

export type RecipeUnit = keyof typeof RECIPE_UNITS

export function normalizeRecipeUnit(code: unknown, fallback: RecipeUnit = 'UN'): RecipeUnit {
  const unit = unitCode(code)
  return Object.hasOwn(RECIPE_UNITS, unit) ? (unit as RecipeUnit) : fallback
}

export const unitCode = (code: unknown): string => textOf(code).toUpperCase().replace('LT', 'L')

/**
 * The units in which a product can be sold in fractions. Each counts as its own base here: a bottle of 1 L is stocked in
 * litres; the smallest factor only converts between units of one dimension.
 */
export const saleUnitTable = {
  UN: { dimension: 'unit', label: 'unidade', smallestFactor: 1 },
  ML: { dimension: 'volume', label: 'ml', smallestFactor: 1 },
  L: { dimension: 'volume', label: 'litro', smallestFactor: 1000 },
  G: { dimension: 'weight', label: 'grama', smallestFactor: 1 },
  KG: { dimension: 'weight', label: 'quilo', smallestFactor: 1000 },
} as const

export type SaleUnit = keyof typeof saleUnitTable

export const isSaleUnit = (code: string): code is SaleUnit => Object.hasOwn(saleUnitTable, code)

/** The units in which somebody states what a package holds, in the order in which they are offered. */
export const measureUnits = ['UN', 'PC', 'ML', 'L', 'G', 'KG', 'M', 'CM', 'MM'] as const satisfies readonly RecipeUnit[]

export type MeasureUnit = (typeof measureUnits)[number]

export const isMeasureUnit = (code: string): code is MeasureUnit => (measureUnits as readonly string[]).includes(code)
