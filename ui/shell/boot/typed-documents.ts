import { isValidCpfCnpj } from '../../../common/documents'
import { documentFields } from '../scanner/text-field'

/** People copy what stands before a document, too: "CNPJ 12.ABC.345/01DE-35" has no room in its field. */
export const documentIn = (pasted: string): string =>
  (pasted.split(/[^a-z\d./-]+/i).find(isValidCpfCnpj) ?? pasted).toUpperCase()

/** The letters of a CNPJ are capitals, and nobody needs to press Shift for them. */
export function typeDocumentsInCapitals(): void {
  const type = (event: InputEvent) => {
    const capitals = event.data?.toUpperCase()
    if (!capitals || capitals === event.data || event.isComposing) return
    if (!(event.target instanceof Element && event.target.matches(documentFields))) return
    event.preventDefault()
    // Unlike a value that is set, this leaves the caret where it is and can be undone.
    document.execCommand('insertText', false, capitals)
  }
  window.addEventListener('beforeinput', type, true)
}
