type Unit = { code: string; label: string }

/** The unit in which a product is sold. */
export const unitOptions: readonly Unit[] = [
  { code: 'UN', label: 'Unidade' },
  { code: 'PC', label: 'Peça' },
  { code: 'KG', label: 'Quilo' },
  { code: 'G', label: 'Grama' },
  { code: 'M', label: 'Metro' },
  { code: 'CM', label: 'Centímetro' },
  { code: 'MM', label: 'Milímetro' },
  { code: 'L', label: 'Litro' },
  { code: 'ML', label: 'Mililitro' },
  { code: 'PCT', label: 'Pacote' },
  { code: 'CX', label: 'Caixa' },
  { code: 'FD', label: 'Fardo' },
  { code: 'BL', label: 'Blister' },
  { code: 'KIT', label: 'Kit' },
  { code: 'DZ', label: 'Dúzia' },
]

/** What a product comes packed in. */
export const packageUnitOptions: readonly Unit[] = [
  { code: 'CX', label: 'Caixa' },
  { code: 'PCT', label: 'Pacote' },
  { code: 'FD', label: 'Fardo' },
  { code: 'SC', label: 'Saco' },
  { code: 'BL', label: 'Blister' },
  { code: 'KIT', label: 'Kit' },
  { code: 'DZ', label: 'Dúzia' },
  { code: 'BD', label: 'Balde' },
  { code: 'GL', label: 'Galão' },
  { code: 'UN', label: 'Unidade fechada' },
]

/** The units of products that are weighed, cut or poured. */
export const measureUnitOptions: readonly Unit[] = [
  { code: 'UN', label: 'Unidade' },
  { code: 'KG', label: 'Quilo' },
  { code: 'G', label: 'Grama' },
  { code: 'M', label: 'Metro' },
  { code: 'CM', label: 'Centímetro' },
  { code: 'MM', label: 'Milímetro' },
  { code: 'L', label: 'Litro' },
  { code: 'ML', label: 'Mililitro' },
]

/** The units of a clothes shop. */
export const productUnitOptions: readonly Unit[] = [
  { code: 'PC', label: 'Peça' },
  { code: 'UN', label: 'Unidade' },
  { code: 'PAR', label: 'Par' },
  { code: 'CX', label: 'Caixa' },
  { code: 'PAC', label: 'Pacote' },
  { code: 'KIT', label: 'Kit' },
  { code: 'JG', label: 'Jogo' },
  { code: 'KG', label: 'Peso (kg)' },
  { code: 'M', label: 'Metro' },
]

export function normalizeUnit(value: unknown, fallback = 'UN'): string {
  const code = String(value ?? '')
    .normalize('NFD')
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '')
    .slice(0, 8)
  return code || fallback
}

/** What is measured, and how many grams, millilitres or metres one of it holds. */
export const measureUnits = {
  UN: { kind: 'unit', factor: 1 },
  PC: { kind: 'unit', factor: 1 },
  ML: { kind: 'volume', factor: 1 },
  L: { kind: 'volume', factor: 1000 },
  G: { kind: 'weight', factor: 1 },
  KG: { kind: 'weight', factor: 1000 },
  M: { kind: 'length', factor: 1 },
  CM: { kind: 'length', factor: 0.01 },
  MM: { kind: 'length', factor: 0.001 },
} as const

export type MeasureUnit = keyof typeof measureUnits

const measureOf = (code: string) => (Object.hasOwn(measureUnits, code) ? measureUnits[code as MeasureUnit] : undefined)

/** Grams and kilos can be turned into each other; a box and a piece cannot. */
export function areUnitsCompatible(one: string, other: string): boolean {
  const kind = measureOf(one)?.kind
  return kind !== undefined && kind !== 'unit' && kind === measureOf(other)?.kind
}

const unitAliases: Record<string, MeasureUnit> = {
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

/** "3x789..." or "3 * 789...": how many of the code that follows. Not valid for none or for more than 99,999. */
export function parseQuantityPrefix(text: unknown): { quantity: number; code: string; valid: boolean } | null {
  const [, figure, code] = /^(\d+)\s*[xX*]\s*(\S.*)$/.exec(String(text ?? '').trim()) ?? []
  if (!code) return null
  const quantity = Number(figure)
  return { quantity, code, valid: quantity >= 1 && quantity <= 99_999 }
}
