import type { RecipeUnit } from '../pricing/units'

type Unit = { code: string; label: string }

const labels = {
  UN: 'Unidade',
  PC: 'Peça',
  KG: 'Quilo',
  G: 'Grama',
  M: 'Metro',
  CM: 'Centímetro',
  MM: 'Milímetro',
  L: 'Litro',
  ML: 'Mililitro',
  PCT: 'Pacote',
  CX: 'Caixa',
  FD: 'Fardo',
  SC: 'Saco',
  BL: 'Blister',
  KIT: 'Kit',
  DZ: 'Dúzia',
  BD: 'Balde',
  GL: 'Galão',
  PAR: 'Par',
  PAC: 'Pacote',
  JG: 'Jogo',
}
const units = (...codes: (keyof typeof labels)[]): Unit[] => codes.map(code => ({ code, label: labels[code] }))

const measures = units('KG', 'G', 'M', 'CM', 'MM', 'L', 'ML')

/** The unit in which a product is sold. */
export const unitOptions: readonly Unit[] = [
  ...units('UN', 'PC'),
  ...measures,
  ...units('PCT', 'CX', 'FD', 'BL', 'KIT', 'DZ'),
]

/** What a product comes packed in. */
export const packageUnitOptions: readonly Unit[] = [
  ...units('CX', 'PCT', 'FD', 'SC', 'BL', 'KIT', 'DZ', 'BD', 'GL'),
  { code: 'UN', label: 'Unidade fechada' },
]

/** The units of products that are weighed, cut or poured. */
export const measureUnitOptions: readonly Unit[] = [...units('UN'), ...measures]

/** The units of a clothes shop. */
export const productUnitOptions: readonly Unit[] = [
  ...units('PC', 'UN', 'PAR', 'CX', 'PAC', 'KIT', 'JG'),
  { code: 'KG', label: 'Peso (kg)' },
  ...units('M'),
]

export function normalizeUnit(value: unknown, fallback = 'UN'): string {
  const code = String(value ?? '')
    .normalize('NFD')
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '')
    .slice(0, 8)
  return code || fallback
}

/** The words for a unit, as people type them. */
const unitAliases: Record<string, RecipeUnit> = {
  ML: 'ML',
  MILILITRO: 'ML',
  MILILITROS: 'ML',
  L: 'L',
  LT: 'L',
  LITRO: 'L',
  LITROS: 'L',
  G: 'G',
  GR: 'G',
  GRAMA: 'G',
  GRAMAS: 'G',
  KG: 'KG',
  QUILO: 'KG',
  QUILOS: 'KG',
  UN: 'UN',
  UND: 'UN',
  UNIDADE: 'UN',
  UNIDADES: 'UN',
  PC: 'PC',
  M: 'M',
  MT: 'M',
  METRO: 'M',
  METROS: 'M',
  CM: 'CM',
  MM: 'MM',
}

/** "1,5 kg", "300ml" or only "12"; nothing for any other text. */
export function parseQuantityWithUnit(text: unknown, defaultUnit = 'UN'): { quantity: number; unit: string } | null {
  const [, figure, word] = /^(\d+(?:[.,]\d{1,6})?)\s*([A-Za-z]*)$/.exec(String(text ?? '').trim()) ?? []
  const quantity = Number(figure?.replace(',', '.'))
  const name = word?.toUpperCase() ?? ''
  const unit = name ? Object.hasOwn(unitAliases, name) && unitAliases[name] : defaultUnit
  return quantity > 0 && Number.isFinite(quantity) && unit ? { quantity, unit } : null
}
