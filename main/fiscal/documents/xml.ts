/*
 * Saves a document's XML from one of two sources: the cloud, by document id and as base64, or this
 * computer's table, by sale. Either way a missing XML is refused before a dialog opens. Both then
 * hand a preferred name and a fallback to the same save step.
 */
import { type Fields, idOf, textOf } from '../../../common/fields'
import { storedRecord } from '../../../common/json'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { serverRequest } from '../../server/request'
import type { FiscalDocumentRow } from '../types'
import { documentPath } from './cloud-document'
import { type SavedFile, saveFile, xmlFiles } from './save-file'

/** Saves the XML of any of the company's documents. */
export async function downloadFiscalDocument({ id }: { id: unknown }): Promise<SavedFile> {
  const { contentBase64, fileName } = await serverRequest(documentPath(id, '/download'), {
    timeout: 60_000,
    retries: 0,
  })
  if (!textOf(contentBase64)) throw new Error('Documento fiscal sem XML disponível.')
  return saveFile(
    { title: 'Salvar XML fiscal', names: [fileName, `documento-fiscal-${textOf(id)}.xml`], filter: xmlFiles },
    Buffer.from(textOf(contentBase64), 'base64'),
  )
}

/** Saves a sale's XML as this computer has it: no cloud is needed. */
export async function downloadSaleXml(asked: { saleId: unknown; documentId?: unknown }): Promise<SavedFile> {
  // A document id of 0 matches every row of the sale in the query, which then yields the newest.
  // Any other id is found only if it belongs to this sale.
  const document = storedDocument(idOf(asked.saleId), idOf(asked.documentId))
  if (!document) throw new Error('Documento fiscal não encontrado nesta venda.')
  const xml = xmlOf(document)
  if (!xml)
    throw new Error(
      'O XML ainda não está disponível. Processe novamente a fila fiscal ou consulte a autorização antes de baixar.',
    )
  const { id, document_type, access_key, number } = document
  // Access key, then number, then id: the first that is filled names the file, stripped to word
  // characters and hyphens. A number 12/3 becomes 123; if nothing is left, the id steps in.
  const plain = textOf(access_key || number || id).replace(/[^\w-]/g, '') || id
  const name = `${document_type?.toUpperCase() || 'NOTA'}-${plain}.xml`
  return saveFile({ title: 'Salvar XML autorizado', names: [name, `NOTA-${id}.xml`], filter: xmlFiles }, xml)
}

/** The one asked for, or the sale's newest. */
const storedDocument = (saleId: number, documentId: number) =>
  statement<FiscalDocumentRow>(
    state.db,
    'SELECT * FROM fiscal_documents WHERE sale_id = ? AND ? IN (0, id) ORDER BY id DESC LIMIT 1',
  ).get(saleId, documentId)

function xmlOf({ xml_content, provider_response }: FiscalDocumentRow): string {
  const answer = storedRecord<Fields>(provider_response)
  // Order matters: the table's own column comes first, then the fields of the stored answer, and
  // the first text that isn't empty wins.
  const places = [xml_content, answer.xml, answer.xmlContent, answer.xml_content, answer.procNFe]
  return places.map(textOf).find(Boolean) ?? ''
}
