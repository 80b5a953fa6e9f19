/*
 * Prints a slip about one fiscal document, asked of the cloud at that moment. The answer is
 * unwrapped to the bare document, turned into a complete HTML page and handed to the thermal
 * printing. Building the page needs neither cloud nor printer, so plain fields are enough to test
 * it.
 */
import { type Fields, numberOf, textOf } from '../../../common/fields'
import { accessKeyOf, documentTypeOf, isAuthorizedDocument, isCancelledDocument } from '../../../common/fiscal/readers'
import { escapeHtml } from '../../../common/text'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { printConfiguredThermalDocument } from '../../printing/pipeline/print'
import type { PrintResult } from '../../printing/types'
import { askForDocument, documentIn } from './cloud-document'

/** A slip that says what a document is, for somebody who asks. The official page is made from the XML. */
export async function printFiscalDocument({ id }: { id: unknown }): Promise<PrintResult> {
  const company = tenantRequestContext()
  const html = consultationHtml(documentIn(await askForDocument(id)))
  // Another company may be opened during the wait for the cloud; the check then throws before the
  // first company's document reaches the printer.
  assertTenantRequestContext(company)
  return printConfiguredThermalDocument(html)
}

const titles: Record<string, string> = { nfce: 'NFC-e', nfse: 'NFS-e' }

export function consultationHtml(document: Fields): string {
  const { number, series, status, total, partyName, protocol } = document
  const or = (value: unknown, missing = '—') => textOf(value) || missing
  // Values stay raw here and are escaped once, where the rows are joined, so a new row needs no
  // escaping of its own. A total of 12.5 becomes R$ 12,50; without number and series the first row
  // reads — / Série —.
  const lines = [
    ['Nota', `${or(number)} / Série ${or(series)}`],
    [
      'Status',
      isAuthorizedDocument(document) ? 'Autorizada' : isCancelledDocument(document) ? 'Cancelada' : or(status),
    ],
    ['Valor', `R$ ${numberOf(total).toFixed(2).replace('.', ',')}`],
    ['Participante', or(partyName, 'Consumidor')],
    ['Chave', or(accessKeyOf(document), 'Sem chave')],
    ['Protocolo', or(protocol)],
  ]
  return `<!doctype html>
<html lang="pt-BR">
<head>
<meta charset="utf-8">
<style>
@page { margin: 5mm }
body { font: 12px/1.3 Arial, sans-serif }
h1 { font-size: 15px; text-align: center }
.note { color: #666; font-size: 10px }
dl { padding: 6px; border: 1px solid #000 }
dl > div { margin: 3px 0 }
dt, dd { display: inline; margin: 0 }
dt { font-weight: 700 }
.key { font-family: monospace; word-break: break-all }
</style>
</head>
<body>
<h1>${titles[documentTypeOf(document)] ?? 'NF-e'} — reimpressão de consulta</h1>
<p class="note">Este comprovante não substitui o DANFE/DANFSe oficial. Use o XML para gerar o documento auxiliar fiscal.</p>
<dl>
${lines.map(([label, value]) => `<div><dt>${label}:</dt> <dd${label === 'Chave' ? ' class="key"' : ''}>${escapeHtml(value)}</dd></div>`).join('\n')}
</dl>
</body>
</html>`
}
