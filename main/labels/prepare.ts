import type { LabelLayout, LabelRequest } from '../../common/printing/labels'
import { resolveExact } from '../catalog/codes/identity'
import { assertTenantRequestContext, tenantRequestContext } from '../frame/tenant-context'
import { inTurns, withCheck } from '../frame/turns'
import { readLabelConfig } from './current'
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
  const config = { ...readLabelConfig(), ...request }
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

/** The document of the whole batch. */
export const labelPages = ({ config, layout, selection }: CheckedLabels): Generator<void, string> =>
  labelDocument(selection.selections, config, layout)

/** The first pages of the batch, and how many labels stand on them. */
export function* firstLabelPages({ config, layout, selection }: CheckedLabels): Generator<void, [string, number]> {
  const most = Math.min(120, layout.columns * layout.rows * 3, selection.total)
  let left = most
  const first = selection.selections.map(line => {
    const copies = Math.min(left, line.copies)
    left -= copies
    return { ...line, copies }
  })
  return [yield* labelDocument(first, config, layout), most]
}
