/*
 * Turns a loose request, whose numbers may be text as typed, into a layout whose labels are known
 * to fit their paper, or throws a sentence for the user. Each number goes through one check of
 * default, range and rounding; then the numbers are checked against each other. The order matters:
 * label, grid and margins give the size the paper must have, and the grid gives the last possible
 * place. Keeping a choice runs the same checks first, so nothing impossible is stored.
 */
import { textOf } from '../../common/fields'
import { decimals } from '../../common/pricing/rounding'
import type { LabelConfig, LabelLayout, LabelRequest } from '../../common/printing/labels'

/**
 * The usual value stands in for an empty one and is checked against the range as well.
 */
type Range = { usual: number; least: number; most: number; whole?: boolean }

function measure(value: unknown, name: string, { usual, least, most, whole }: Range): number {
  const text = textOf(value)
  // A decimal comma is taken as a point: "38,2" is 38.2. Text that is no number becomes NaN.
  const number = text === '' ? usual : Number(text.replace(',', '.'))
  // Asked the other way round, as NaN fails every comparison and would pass a test for "too small
  // or too large".
  if (!(number >= least && number <= most)) throw new Error(`${name}: informe um valor entre ${least} e ${most}.`)
  // Three places are a thousandth of a millimetre. Whole numbers are checked after rounding, so
  // 2.0004 passes as 2 and 2.5 does not.
  const rounded = decimals(number, 3)
  if (whole && !Number.isInteger(rounded)) throw new Error(`${name}: use um número inteiro.`)
  return rounded
}

/** Paper is cut a hair wider or narrower than it is sold. */
const hair = 0.01

/** Checks where labels are to stand. Paper without a size of its own is as large as its labels need. */
export function normalizeLayout(given: LabelRequest): LabelLayout {
  // Read only where widthMm or heightMm is null or undefined. An empty text counts as given and
  // leads to the usual size.
  const { width, height } = given as { width?: unknown; height?: unknown }
  const mode = given.mode === 'sheet' ? 'sheet' : 'roll'
  const widthMm = measure(given.widthMm ?? width, 'Largura da etiqueta', { usual: 50, least: 10, most: 300 })
  const heightMm = measure(given.heightMm ?? height, 'Altura da etiqueta', { usual: 30, least: 8, most: 500 })
  const columns = measure(given.columns, 'Colunas', { usual: 1, least: 1, most: 10, whole: true })
  const rows = measure(given.rows, 'Linhas por página', { usual: 1, least: 1, most: 100, whole: true })
  const space = { usual: 0, least: 0, most: 100 }
  const gapX = measure(given.gapX, 'Espaço entre colunas', space)
  const gapY = measure(given.gapY, 'Espaço entre linhas', space)
  const marginLeft = measure(given.marginLeft, 'Margem esquerda', space)
  const marginRight = measure(given.marginRight, 'Margem direita', space)
  const marginTop = measure(given.marginTop, 'Margem superior', space)
  const marginBottom = measure(given.marginBottom, 'Margem inferior', space)
  const offset = { usual: 0, least: -20, most: 20 }
  const offsetX = measure(given.offsetX, 'Ajuste horizontal', offset)
  const offsetY = measure(given.offsetY, 'Ajuste vertical', offset)
  const paddingMm = measure(given.paddingMm, 'Margem interna', { usual: 1.15, least: 0, most: 10 })
  // Padding lies on both sides, and something has to be left between: labelStyle and labelScale
  // work with what remains.
  if (paddingMm * 2 >= Math.min(widthMm, heightMm))
    throw new Error('A margem interna precisa deixar espaço para o conteúdo.')

  // One gap fewer than there are columns, plus both margins. Rounding keeps the noise of the sum
  // out of the comparisons below.
  const neededWidth = decimals(columns * widthMm + (columns - 1) * gapX + marginLeft + marginRight, 3)
  const neededHeight = decimals(rows * heightMm + (rows - 1) * gapY + marginTop + marginBottom, 3)
  const paperWidth = measure(given.paperWidth, 'Largura do papel', { usual: neededWidth, least: 10, most: 1000 })
  const paperHeight = measure(given.paperHeight, 'Altura da página', { usual: neededHeight, least: 8, most: 2000 })
  // Rounded before it is compared: 50 - 49.99 is not exactly 0.01 in binary, and paper that is one
  // hair short has to pass.
  const over = (end: number, paper: number) => decimals(end - paper, 3) > hair
  if (over(neededWidth, paperWidth) || over(neededHeight, paperHeight))
    throw new Error(
      `As etiquetas não cabem no papel: são necessários ${neededWidth.toFixed(2)} × ${neededHeight.toFixed(2)} mm. Ajuste medidas, margens ou quantidade de linhas/colunas.`,
    )
  // An offset moves all labels, and may use up the margins but not pass the paper's edge. With a
  // label of 50, a right margin of 2 and paper of 52, an offset of 2 ends at 52 and is accepted; 3
  // would end at 53.
  if (
    marginLeft + offsetX < 0 ||
    marginTop + offsetY < 0 ||
    over(neededWidth - marginRight + offsetX, paperWidth) ||
    over(neededHeight - marginBottom + offsetY, paperHeight)
  )
    throw new Error('O ajuste de posição ultrapassa o papel. Reserve margem para a calibração.')

  // The first place has to lie on the first page, so the grid sets its limit: 5 × 13 allows 1 to
  // 65.
  const places = { usual: 1, least: 1, most: columns * rows, whole: true }
  const startPosition = measure(given.startPosition, 'Primeira posição', places)
  const copies = measure(given.copies, 'Cópias por produto', { usual: 1, least: 1, most: 1000, whole: true })
  return {
    ...{ mode, widthMm, heightMm, columns, rows, gapX, gapY },
    ...{ marginLeft, marginRight, marginTop, marginBottom, offsetX, offsetY, paddingMm },
    ...{ paperWidth, paperHeight, startPosition, copies },
  }
}

/** What is kept of a choice: how labels look and stand, not which ones they were or where the sheet began. */
export function savedConfig({ ids: _, quantities: __, ...config }: LabelRequest): Partial<LabelConfig> {
  // Throws for a choice that could not be printed. The checked numbers are spread over the given
  // ones, so text such as "40" is kept as 40.
  const layout = normalizeLayout(config)
  return {
    ...config,
    ...layout,
    // Paper that follows its labels goes on doing so.
    paperWidth: textOf(config.paperWidth) && layout.paperWidth,
    paperHeight: textOf(config.paperHeight) && layout.paperHeight,
    startPosition: 1,
  }
}
