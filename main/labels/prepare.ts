import { type LabelLayout, type LabelRequest, sheetOf } from '../../common/printing/labels'
import { resolveExact } from '../catalog/codes/identity'
import { assertTenantRequestContext, tenantRequestContext } from '../frame/tenant-context'
import { inTurns, withCheck } from '../frame/turns'
import { readLabelLook, readSheetPlaces } from './current'
import { printedCode } from './document/content'
import { labelDocument } from './document/document'
import { normalizeLayout } from './layout'
import { labelProductRows } from './lines/products'
import { type ChosenLine, chosenKeys, type LabelSelection, selectLabels } from './lines/selection'

/** Labels that may be printed: every line is found, and every code leads back to it. */
export type CheckedLabels = { config: LabelRequest; layout: LabelLayout; selection: LabelSelection }

/** Long work for a company's labels. It ends when another one was opened meanwhile. */
export function forThisCompany<Result>(work: Generator<void, Result>): Promise<Result> {
  const company = tenantRequestContext()
  return inTurns(withCheck(work, () => assertTenantRequestContext(company)))
}

export function* checkedLabels(request: LabelRequest): Generator<void, CheckedLabels> {
  const look = { ...readLabelLook(), ...request }
  const config = { ...look, startPosition: request.startPosition ?? readSheetPlaces()[sheetOf(look)] }
  const layout = normalizeLayout(config)
  const keys = chosenKeys(config.ids)
  const rows = yield* labelProductRows([...new Set(keys.map(({ productId }) => productId))])
  const selection = selectLabels(rows, keys, config.quantities, layout.copies)
  for (const line of selection.selections) {
    if (!line.copies) continue
    checkCode(line, config)
    yield
  }
  return { config, layout, selection }
}

/** A label that sells another product, or none, is worse than no label. */
function checkCode(line: ChosenLine, { showBarcode, showSku }: LabelRequest): void {
  const code = printedCode(line)
  if (showBarcode === false) {
    if (!code && showSku !== false)
      throw new Error('Esta variação ainda não tem código. Abra Produtos no Host e sincronize antes de imprimir.')
    return
  }
  const found = code ? resolveExact(code) : null
  if (found?.product.id !== line.product_id || (found.variant?.id ?? null) !== line.variant_id) {
    const name = [line.name, line.variant_description].filter(Boolean).join(' ')
    throw new Error(`Código ausente ou conflitante em ${name}. Corrija no Host antes de imprimir.`)
  }
  if (code.length > 40)
    throw new Error(
      'Este código excede 40 caracteres. Revise o código antes de imprimir para evitar uma leitura incompleta.',
    )
  if (!/^[0-9A-Za-z. $/+%-]*$/.test(code))
    throw new Error(
      `O código ${code} contém caracteres incompatíveis com a etiqueta. Use letras sem acento, números ou um código de barras numérico.`,
    )
}

/** As many labels as have room, and those that are left. */
function split(lines: readonly ChosenLine[], most: number): [first: ChosenLine[], rest: ChosenLine[]] {
  const first: ChosenLine[] = []
  const rest: ChosenLine[] = []
  let room = most
  for (const line of lines) {
    const copies = Math.min(room, line.copies)
    room -= copies
    if (copies) first.push({ ...line, copies })
    if (line.copies > copies) rest.push({ ...line, copies: line.copies - copies })
  }
  return [first, rest]
}

/** The first pages of the batch, and how many labels stand on them. */
export function* firstLabelPages({ config, layout, selection }: CheckedLabels): Generator<void, [string, number]> {
  const most = Math.min(120, layout.columns * layout.rows * 3, selection.total)
  return [yield* labelDocument(split(selection.selections, most)[0], config, layout), most]
}

/** What the browser draws within seconds, on a slow computer too. */
const mostPages = 1000
const mostLabels = 4000

/** The whole batch as documents of whole pages, most often one. */
export function labelParts({ config, layout, selection }: CheckedLabels): CheckedLabels[] {
  const places = layout.columns * layout.rows
  const room = places * Math.max(1, Math.min(mostPages, Math.floor(mostLabels / places)))
  const parts: CheckedLabels[] = []
  let { startPosition } = layout
  let rest: ChosenLine[] = selection.selections
  while (rest.some(({ copies }) => copies > 0)) {
    const [lines, left] = split(rest, room - startPosition + 1)
    const total = lines.reduce((sum, { copies }) => sum + copies, 0)
    parts.push({ config, layout: { ...layout, startPosition }, selection: { selections: lines, total } })
    startPosition = 1
    rest = left
  }
  return parts
}

export const partPages = ({ config, layout, selection }: CheckedLabels): Promise<string> =>
  forThisCompany(labelDocument(selection.selections, config, layout))
