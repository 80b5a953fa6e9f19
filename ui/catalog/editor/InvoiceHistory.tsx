/*
 * Shows a collapsible history of the purchase invoices linked to the product in the editor. It
 * only reads the links; clicking an entry hands the invoice's id to `onOpen`, and the caller
 * decides what opens.
 */
import { listOf, numberOf, textOf } from '../../../common/fields'
import { MenuEntry } from '../../shell/kit/choices/MenuEntry'
import { formatDate } from '../../shell/words/dates'
import { useEditor } from './editor'

/** The supplier invoices with which the product came. */
export function InvoiceHistory({ onOpen }: { onOpen(id: number): void }) {
  const { product } = useEditor()
  const links = listOf(product.purchase_invoice_links)
  // A product without links gets no empty section.
  if (!links.length) return null
  // Each entry is titled with its import date, or the issue date when that is empty. Only the
  // effect 'created' is tagged as added; any other value reads as updated.
  return (
    <details>
      <summary>
        <span className="two">
          <small className="quiet">VÍNCULO COM NOTA PRESERVADO</small>
          <b>{links.length} nota(s) de entrada neste produto</b>
          <small className="quiet">
            O cadastro continua totalmente editável; somente a origem da nota não pode ser alterada aqui.
          </small>
        </span>
        Ver histórico
      </summary>
      <div className="menu">
        {links.map((link, at) => (
          <MenuEntry
            // biome-ignore lint/suspicious/noArrayIndexKey: an invoice may name a product on several lines; they never move.
            key={at}
            small={`${textOf(link.importCode)} • NF ${textOf(link.number) || 'sem número'} • ${textOf(link.supplierName)}`}
            tag={link.effect === 'created' ? 'Produto adicionado' : 'Produto atualizado'}
            onClick={() => onOpen(numberOf(link.invoiceId))}
          >
            {formatDate(textOf(link.importedAt) || textOf(link.issueDate))}
          </MenuEntry>
        ))}
      </div>
    </details>
  )
}
