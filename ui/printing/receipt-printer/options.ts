/*
 * Supplies the choices for the receipt printer's select fields as pairs of stored text and
 * Portuguese label. Most lists are fixed; the numeric ones are built by one helper, which turns
 * numbers into such pairs and, for lists that take a stored value, adds that value when it is not
 * on offer. The stored texts are the ids that the rules next door compare and take apart, so an id
 * cannot be renamed here alone, while a label can.
 */
import type { Options } from '../../settings/form/fields'

/** The stored value is among the choices even where an older program or a sheet's margin put it there. */
const measured = (numbers: readonly number[], unit: (number: number) => string, stored = ''): Options => {
  // The comparison is by number, so a stored '3' meets the 3 of the list and is not added twice.
  // An empty text adds nothing, and a stray value goes to the end rather than into numeric order:
  // margins('10') offers 0, 1, 2, 3 and 10.
  const all = stored && !numbers.includes(Number(stored)) ? [...numbers, Number(stored)] : numbers
  return all.map(number => [String(number), unit(number)])
}

const millimetres = (number: number) => `${number} mm`

export const transports: Options = [
  ['windows', 'USB / spooler do Windows'],
  ['network', 'Rede Ethernet / Wi-Fi (porta 9100)'],
  ['serial', 'COM / USB serial / Bluetooth SPP'],
]

/** Of a direct connection: through Windows, the driver decides. */
export const commandModes: Options = [
  ['escpos_text', 'Texto ESC/POS • impressoras compatíveis'],
  ['escpos_raster', 'Imagem ESC/POS • logo e visual'],
]

/**
 * The value stays plain digits and only the label is grouped: 9600 is stored as '9600' and reads
 * "9.600 bps".
 */
export const speeds: Options = [9600, 19_200, 38_400, 57_600, 115_200].map(speed => [
  String(speed),
  `${speed.toLocaleString('pt-BR', { useGrouping: 'always' })} bps`,
])

/**
 * The rules read the paper from the ending _58 or _80 of an id, and a sheet's id is 'system_'
 * followed by the paper's own id. A new profile without such an ending leaves the chosen paper as
 * it is.
 */
export const profiles: Options = [
  ['auto_safe', 'Automático seguro'],
  ['leopardo_promax_80', 'Leopardo ProMax 80 mm • econômico'],
  ['bematech_mp2500_80', 'Bematech MP-2500 TH • 80 mm'],
  ['bematech_mp4200_80', 'Bematech MP-4200 TH • 80 mm'],
  ['bematech_i9_80', 'Elgin / Bematech i9 • 80 mm protegida'],
  ['aiyin_80', 'Aiyin 80 mm'],
  ['aiyin_58', 'Aiyin 58 mm'],
  ['epson_tm_t81_80', 'Epson TM-T81 / M226E • 80 mm protegida'],
  ['epson_tm_80', 'Epson TM 80 mm'],
  ['epson_tm_58', 'Epson TM 58 mm'],
  ['generic_80', 'Térmica genérica 80 mm'],
  ['generic_58', 'Térmica genérica 58 mm'],
  ['system_a4', 'Impressora comum / digital A4'],
  ['system_letter', 'Impressora comum Carta'],
  ['custom', 'Personalizado'],
]

export const papers: Options = [
  ['58', 'Bobina 58 mm'],
  ['80', 'Bobina 80 mm'],
  ['a4', 'Papel A4 / impressora digital'],
  ['letter', 'Papel Carta'],
]

export const columns58: Options = [
  ['32', '32 colunas • mais seguro'],
  ['36', '36 colunas • mais conteúdo'],
]
export const columns80: Options = [
  ['42', '42 colunas • seguro e recomendado'],
  ['48', '48 colunas • somente driver compatível'],
]

/**
 * The singular is needed although the offered numbers start at 3, because a stored '1' joins the
 * list and must read "1 linha".
 */
const lines = (number: number) =>
  `${number} ${number === 1 ? 'linha' : 'linhas'}${number === 4 ? ' • recomendado' : ''}`
export const feedLines = (stored: string) => measured([3, 4, 5], lines, stored)

export const margins = (stored: string) => measured([0, 1, 2, 3], millimetres, stored)
/**
 * A constant rather than a function: no stored value is passed, so a percentage outside these
 * seven does not appear.
 */
export const scales = measured([100, 95, 90, 85, 80, 75, 70], number => `${number}%`)
export const feeds = (stored: string) => measured([0, 2, 4, 6], millimetres, stored)
/**
 * The widths that the rules fill in by themselves (44, 64, 68, 72 and 76) are among these, so
 * choosing a profile or a paper does not add a stray entry.
 */
export const contentWidths = (stored: string) =>
  measured([38, 40, 42, 44, 46, 48, 50, 56, 60, 64, 68, 70, 72, 76, 80, 90, 100], millimetres, stored)

/**
 * The sign is written by hand, with a true minus sign instead of a hyphen, which is why the number
 * itself goes through Math.abs. The stored text keeps its plain hyphen: -3 is stored as '-3' and
 * reads "−3 mm".
 */
const shift = (number: number) => {
  if (number === 0) return '0 mm • centro exato'
  return `${number < 0 ? '−' : '+'}${Math.abs(number)} mm`
}
export const shifts = (stored: string) => measured([-8, -6, -4, -3, -2, -1, 0, 1, 2, 3, 4, 6, 8], shift, stored)

export const darknesses: Options = [
  ['normal', 'Normal'],
  ['strong', 'Mais forte'],
  ['maximum', 'Máxima (papel fraco)'],
]
export const alignments: Options = [
  ['center', 'Centralizado'],
  ['left', 'À esquerda'],
  ['right', 'À direita'],
]
/** "classic" was a third model, which prints as the first one does; a shop that has stored it keeps it. */
export const templates = (stored: string): Options => [
  [stored === 'classic' ? stored : 'professional', 'Profissional'],
  ['compact', 'Econômico'],
]
export const separators: Options = [
  ['dotted', 'Linha pontilhada'],
  ['solid', 'Linha contínua'],
  ['none', 'Sem linha'],
]
