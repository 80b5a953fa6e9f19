import { type Fields, textOf } from '../../../common/fields'
import { normalizeFiscalDefaults } from '../../../common/fiscal/configuration'
import { applyFiscalEnvironmentCredentials, firstFilled } from '../../../common/fiscal/credentials'
import { withoutValue } from '../../../common/fiscal/mode'
import { isRecord, type JsonRecord, recordOf } from '../../../common/json'

/* What a test sends: always an NFC-e, and a note that is really issued always one without value. */

/** The reform's rates in the year of its trial, in percent. */
const rates2026 = { pIBSUF: 0.1, pIBSMun: 0, pCBS: 0.9 }

/** Tests exist for the NFC-e alone. */
export function refuseOtherDocuments(payload: Fields): void {
  const testDocument = recordOf(payload.testDocument)
  const words = [payload, testDocument, recordOf(payload.document), recordOf(payload.config)].flatMap(
    ({ type, documentType, model }) => [type, documentType, model],
  )
  if (words.some(word => ['nfe', '55'].includes(textOf(word).toLowerCase())))
    throw new Error('O teste de NF-e modelo 55 está desativado. Use o teste de NFC-e modelo 65.')
  const type = firstFilled(payload, 'type', 'documentType') || firstFilled(testDocument, 'type', 'documentType')
  const model = firstFilled(payload, 'model') || firstFilled(testDocument, 'model')
  if ([type, model].some(word => word.toLowerCase() === 'nfse'))
    throw new Error('NFS-e e emissão de serviços foram removidas deste PDV. Use somente NFC-e modelo 65.')
}

/** An item under the rates that hold in 2026; whatever else it says stays. */
function applyRtc2026Rates(item: unknown): unknown {
  if (!isRecord(item)) return item
  const known = recordOf(item.ibsCbs ?? item.IBSCBS)
  const group = {
    ...known,
    CST: firstFilled(item, 'ibsCbsCst') || firstFilled(known, 'CST') || '000',
    cClassTrib: firstFilled(item, 'ibsCbsClass') || firstFilled(known, 'cClassTrib') || '000001',
    ...rates2026,
  }
  return {
    ...item,
    ibsCbsEnabled: true,
    ibsUfRate: rates2026.pIBSUF,
    ibsMunRate: rates2026.pIBSMun,
    cbsRate: rates2026.pCBS,
    ...rates2026,
    pIbsUf: rates2026.pIBSUF,
    pIbsMun: rates2026.pIBSMun,
    ibsCbs: group,
    IBSCBS: group,
  }
}

/** The payload of any test, a question to the tax office included. */
export function testRequest(payload: JsonRecord): JsonRecord {
  const asNfce = (record: unknown) => (isRecord(record) && 'model' in record ? { ...record, model: 65 } : record)
  const { testDocument, document, config } = payload
  return {
    ...(asNfce(payload) as JsonRecord),
    ...(isRecord(testDocument) && { testDocument: { ...testDocument, model: 65 } }),
    ...(isRecord(document) && { document: asNfce(document) }),
    ...(isRecord(config) && {
      config: {
        ...normalizeFiscalDefaults(config),
        ibsCbsEnabled: '1',
        defaultIbsUfRate: rates2026.pIBSUF,
        defaultIbsMunRate: rates2026.pIBSMun,
        defaultCbsRate: rates2026.pCBS,
        ...rates2026,
      },
    }),
  }
}

/** Moreover for a note that is issued. */
export function testNote(payload: JsonRecord): JsonRecord {
  const nfce = { type: 'nfce', documentType: 'nfce', model: 65 }
  const items = (list: unknown) => (Array.isArray(list) ? list.map(testItem) : list)
  const documentOf = (document: JsonRecord) => ({
    ...document,
    ...nfce,
    ...('items' in document && { items: items(document.items) }),
  })
  const { testDocument, document, config } = payload
  return {
    ...payload,
    ...nfce,
    environment: 'homologation',
    description: withoutValue,
    ...('items' in payload && { items: items(payload.items) }),
    ...('item' in payload && { item: testItem(payload.item, 0) }),
    ...(isRecord(testDocument) && { testDocument: documentOf(testDocument) }),
    ...(isRecord(document) && { document: documentOf(document) }),
    ...(isRecord(config) && {
      config: {
        ...applyFiscalEnvironmentCredentials(config, 'homologation'),
        preferredDocumentType: 'nfce',
        model: 65,
        nfceEnabled: '1',
      },
    }),
  }
}

/** The tax office wants the first item of such a note to say what it is. */
function testItem(item: unknown, index: number): unknown {
  if (!isRecord(item)) return item
  const code = `TESTE${index + 1}`
  return applyRtc2026Rates({
    ...item,
    code: firstFilled(item, 'code') || code,
    sku: firstFilled(item, 'sku') || code,
    barcode: 'SEM GTIN',
    cEAN: 'SEM GTIN',
    cEANTrib: 'SEM GTIN',
    description: (index > 0 && firstFilled(item, 'description')) || withoutValue,
    fiscalItemType: 'goods',
  })
}
