import { mkdir, writeFile } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { numberOf, textOf } from '../../../common/fields'
import type { purchaseInvoices } from '../../database/schema/stock'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { type SavedFile, saveFile, xmlFiles } from '../../fiscal/documents/save-file'
import { audit } from '../../frame/audit'
import { businessDate, now } from '../../frame/clock'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { csvCell } from './csv'

type Invoice = Pick<
  RowOf<typeof purchaseInvoices>,
  'id' | 'number' | 'series' | 'access_key' | 'issue_date' | 'issuer_document' | 'total'
> & { xml: string; sender: string | null }

const invoiceById = (id: number): Invoice | undefined =>
  statement<Invoice>(
    state.db,
    `SELECT i.id, i.number, i.series, i.access_key, i.issue_date, i.issuer_document, i.total,
       COALESCE(i.xml_content, '') AS xml, COALESCE(s.name, i.issuer_name) AS sender
     FROM purchase_invoices i LEFT JOIN suppliers s ON s.id = i.supplier_id WHERE i.id = ?`,
  ).get(id)

/** Saves the file that an invoice came in with. */
export async function downloadPurchaseInvoice({ id }: { id?: unknown } = {}): Promise<SavedFile> {
  const asked = numberOf(id)
  if (asked <= 0) throw new Error('Nota de compra inválida.')
  const invoice = invoiceById(asked)
  if (!invoice) throw new Error('Nota de compra não encontrada.')
  const xml = invoice.xml.trim()
  if (!xml) throw new Error('Esta nota de compra não possui XML armazenado. Importe o arquivo novamente.')
  const parts = ['NFe-Entrada', namePart(invoice.number, 90) || invoice.id, namePart(invoice.access_key, 90)]
  const name = `${parts.filter(Boolean).join('-')}.xml`
  return saveFile({ title: 'Salvar XML da nota de compra', names: [name, name], filter: xmlFiles }, xml)
}

type SavedFolder = { canceled: true } | { ok: true; folderPath: string; folderName: string; count: number }

const header = [
  'ID',
  'Número',
  'Série',
  'Chave de acesso',
  'Emissão',
  'Fornecedor',
  'CNPJ emitente',
  'Total',
  'Arquivo',
]

/** Saves the files of these invoices, or of all, into a folder of their own with a list of them. */
export async function downloadPurchaseInvoices({ ids }: { ids?: unknown } = {}): Promise<SavedFolder> {
  const selectedIds = (Array.isArray(ids) ? ids : []).map(Number).filter(id => id > 0)
  const found = idsWithFile(selectedIds)
  if (!found.length) throw new Error('Nenhuma nota com XML armazenado foi encontrada para exportar.')
  const company = tenantRequestContext()
  const target = await state.desktop.chooseFolder({
    title: 'Escolher pasta para exportar as notas de entrada',
    folder: state.desktop.folder('downloads'),
  })
  if (!target) return { canceled: true }

  const time = now().slice(11, 19).replaceAll(':', '')
  const folderPath = join(target, `QuorvoOnline-Notas-Entrada-${businessDate().replaceAll('-', '')}-${time}`)
  await mkdir(folderPath, { recursive: true })
  const rows: unknown[][] = []
  const taken = new Set<string>()
  for (const id of found) {
    // One at a time: the till goes on, and thousands of files are more than a memory.
    assertTenantRequestContext(company)
    const invoice = invoiceById(id)
    if (!invoice?.xml.trim()) continue
    const { number, series, access_key, issue_date, issuer_document, total, sender, xml } = invoice
    const name = `NFe-${namePart(number || id, 80) || 'sem-dado'}-${namePart(access_key || id, 80) || 'sem-dado'}`
    const file = `${taken.has(name) ? `${name}-${id}` : name}.xml`
    taken.add(name)
    await writeFile(join(folderPath, file), xml)
    rows.push([id, number, series, access_key, issue_date, sender, issuer_document, total.toFixed(2), file])
  }
  const lines = [header, ...rows].map(cells => cells.map(csvCell).join(';'))
  await writeFile(join(folderPath, 'Indice-das-notas.csv'), `\uFEFF${lines.join('\r\n')}\r\n`)

  assertTenantRequestContext(company)
  const folderName = basename(folderPath)
  audit(state.currentOperator?.id, 'purchase.invoices_exported', { count: rows.length, folderName, selectedIds })
  return { ok: true, folderPath, folderName, count: rows.length }
}

/** Their length alone: it stands apart from the texts. */
const idsWithFile = (selected: readonly number[]): number[] =>
  statement<number>(
    state.db,
    `SELECT id FROM purchase_invoices WHERE octet_length(xml_content) > 0
       ${selected.length ? 'AND id IN (SELECT value FROM json_each(?))' : ''} ORDER BY issue_date, id`,
  )
    .pluck()
    .all(...(selected.length ? [JSON.stringify(selected)] : [])) as number[]

/** A text as a part of a file's name, on any system. */
const namePart = (value: unknown, longest: number): string =>
  textOf(value)
    .replace(/[<>:"/\\|?*\u0000-\u001f]/g, '-')
    .replace(/\s+/g, '-')
    .replace(/-+/g, '-')
    .replace(/^-|-$/g, '')
    .slice(0, longest)
