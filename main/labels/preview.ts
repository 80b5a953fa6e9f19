/*
 * Answers a screen that chooses labels: first with the lines that some products offer, then with a
 * drawing of the first pages and the counts of the whole batch.
 */
import type { LabelPreview, LabelRequest, LabelRow } from '../../common/printing/labels'
import { labelProductRows } from './lines/products'
import { chosenProducts } from './lines/selection'
import { checkedLabels, firstLabelPages, forThisCompany } from './prepare'

/** All that can be labelled of some products: each size and colour by itself. */
export const labelProducts = async ({ ids }: { ids: readonly number[] }): Promise<LabelRow[]> =>
  forThisCompany(labelProductRows(chosenProducts(ids)))

export const previewLabels = async (request: LabelRequest): Promise<LabelPreview> => forThisCompany(preview(request))

function* preview(request: LabelRequest): Generator<void, LabelPreview> {
  const checked = yield* checkedLabels(request)
  const [html, previewCount] = yield* firstLabelPages(checked)
  const { layout, selection } = checked
  // Places already used on the first sheet count as well: 3 labels from place 64 of 65 need (3 +
  // 63) / 65, so 2 pages.
  const pageCount = Math.ceil((selection.total + layout.startPosition - 1) / (layout.columns * layout.rows))
  return { html, layout, previewCount, labelCount: selection.total, pageCount }
}
