import { type Keeping, type KeptPdf, keepPdf } from '../../printing/page/keep-pdf'
import { renderHtmlToPdfBuffer } from '../../printing/page/pdf'

type Document = { folder: 'Carnes' | 'Fiados'; name: string; dialogTitle: string; html: string }

/** Keeps a document as an A4 PDF file, in the place of an older one of its name. */
export const saveDocument = ({ name, html, ...document }: Document, keeping: Keeping): Promise<KeptPdf> =>
  keepPdf(
    { ...document, fileName: `${name.replace(/[^\w-]+/g, '-')}.pdf`, draw: () => renderHtmlToPdfBuffer(html) },
    keeping,
  )

/** A page of the receipt printer as one of a sheet: its column stands in the middle, in letters that are read at arm's length. */
export const onSheet = (html: string): string =>
  html.replace(
    '</head>',
    `<style>
@page { size: A4; margin: 14mm }
body { width: 80mm; margin: 0 auto; padding: 0; zoom: 1.4 }
</style></head>`,
  )
