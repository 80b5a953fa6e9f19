import { textOf } from '../../../common/fields'
import { saveHtmlAsPdf } from '../../printing/page/pdf'
import { printSheetWithDialog } from '../../printing/page/sheet'
import { type CodeSheetOptions, productCodeSheetHtml } from './sheet'

/** Prints the products' codes for the wall beside the till, or keeps them as a PDF file. */
export async function productCodeSheet({ mode, ...options }: CodeSheetOptions & { mode?: string } = {}) {
  const html = await productCodeSheetHtml(options)
  if (mode === 'print') return printSheetWithDialog(html, 'lista-codigos')
  const plain = textOf(options.category)
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .replace(/[^\w.-]+/g, '-')
    .replace(/^-+|-+$/g, '')
  return saveHtmlAsPdf(html, `QuorvoOnline-Lista-Codigos-${plain || 'Todas-categorias'}.pdf`)
}
