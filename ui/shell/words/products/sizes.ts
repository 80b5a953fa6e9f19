const range = (from: number, to: number, step = 1): string[] =>
  Array.from({ length: (to - from) / step + 1 }, (_, index) => String(from + index * step))

/** The shortcuts of the clothes form, for picking single sizes. */
export const fashionSizeGrids: Readonly<Record<string, readonly string[]>> = {
  Adulto: ['PP', 'P', 'M', 'G', 'GG', 'XG'],
  Numeração: range(34, 48, 2),
  Calçados: range(33, 44),
  Infantil: ['RN', '1', '2', '4', '6', '8', '10', '12', '14', '16'],
}

export const sizeColourKey = (size: string, colour: string): string =>
  [size, colour].map(value => value.trim().toLocaleLowerCase('pt-BR')).join('|')
