const range = (from: number, to: number, step = 1): string[] =>
  Array.from({ length: (to - from) / step + 1 }, (_, index) => String(from + index * step))

/** The grids from which variants are made in one go. */
export const sizeGrids = [
  { key: 'adult', label: 'Adulto', sizes: ['PP', 'P', 'M', 'G', 'GG', 'XG'] },
  { key: 'numeric', label: 'Numeração BR', sizes: range(34, 50, 2) },
  { key: 'female-shoes', label: 'Calçado feminino', sizes: range(33, 40) },
  { key: 'male-shoes', label: 'Calçado masculino', sizes: range(37, 45) },
  { key: 'kids', label: 'Infantil', sizes: range(2, 16, 2) },
  { key: 'baby', label: 'Bebê', sizes: ['RN', 'P', 'M', 'G', 'GG'] },
] as const

/** The shortcuts of the clothes form: fewer and wider groups, for picking single sizes. */
export const fashionSizeGrids: Readonly<Record<string, readonly string[]>> = {
  Adulto: ['PP', 'P', 'M', 'G', 'GG', 'XG'],
  Numeração: range(34, 48, 2),
  Calçados: range(33, 44),
  Infantil: ['RN', '1', '2', '4', '6', '8', '10', '12', '14', '16'],
}

export const fashionColours = [
  'Preto',
  'Branco',
  'Azul',
  'Jeans',
  'Bege',
  'Cinza',
  'Verde',
  'Vermelho',
  'Rosa',
  'Marrom',
] as const

/** A list typed in one field: "P, M; G". */
export function parseTypedList(text: string): string[] {
  const items = text.split(/[,;|\r\n]/).map(item => item.trim())
  return [...new Set(items.filter(Boolean))]
}

export const sizeColourKey = (size: string, colour: string): string =>
  [size, colour].map(value => value.trim().toLocaleLowerCase('pt-BR')).join('|')
