/*
 * Offers the lists of units to choose from and turns free text into unit codes and quantities. The
 * lists differ by use and are independent of each other, so a new unit has to be added to each
 * list that should show it. Typed words go through a separate alias table, which covers fewer
 * units than the lists: "2 cx" is not understood, although CX can be chosen.
 */
import type { RecipeUnit } from '../../../../common/pricing/units'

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

/**
 * Brings a unit to at most eight capital letters and digits: "peça" becomes "PECA". The code is
 * not checked against any list, and the fallback is returned exactly as given.
 */
export function normalizeUnit(value: unknown, fallback = 'UN'): string {
  // NFD splits an accented letter into the letter and its mark, so the filter removes just the
  // mark. Capitals must come before the filter, which would otherwise drop small letters.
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
  // Without a match both parts are undefined; the quantity then becomes NaN, fails the test below
  // and gives null. The dot is a decimal sign like the comma, so "1.234" is a little more than
  // one.
  const [, figure, word] = /^(\d+(?:[.,]\d{1,6})?)\s*([A-Za-z]*)$/.exec(String(text ?? '').trim()) ?? []
  const quantity = Number(figure?.replace(',', '.'))
  const name = word?.toUpperCase() ?? ''
  // No word means the default unit, but an unknown word gives false and so rejects the whole text,
  // rather than counting "2 caixas" as two of the default.
  const unit = name ? Object.hasOwn(unitAliases, name) && unitAliases[name] : defaultUnit
  // Zero is refused, and so is a row of digits so long that it overflows to Infinity.
  return quantity > 0 && Number.isFinite(quantity) && unit ? { quantity, unit } : null
}
