import { useSourceDocument } from './load/use-source-document'
import { SavedQuoteWindow } from './quote/SavedQuoteWindow'

/** What a sale is loaded from, and the quotes that are made of one. */
export function Documents() {
  useSourceDocument()
  return <SavedQuoteWindow />
}
