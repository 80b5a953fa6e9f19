/*
 * Shows one of three notes for a page, and the order of the checks decides which.
 */
import type { InvoicePhotoPage } from '../../../common/purchasing/form'
import { hasText } from './use-photo-reader'

/** Whether somebody still has to look at a page's text. */
export function PageState({ page }: { page: InvoicePhotoPage }) {
  // Text comes first, so a page with text never reads as waiting or failed.
  if (hasText(page)) return <small className="gain">Texto disponível para conferência</small>
  if (!page.read) return <small className="quiet">Aguardando leitura</small>
  return (
    <small className="waits">
      {page.error || 'Nenhum texto reconhecido. Adicione uma foto mais nítida ou digite o texto abaixo.'}
    </small>
  )
}
