import { createHash } from 'node:crypto'
import { setTimeout as wait } from 'node:timers/promises'
import { validBarcode } from '../../../common/catalog/gtin'
import { isAccessKey } from '../../../common/fiscal/access-key'
import { type CompanyRoutes, Refusal, text } from '../../ask'
import { type InvoicedLine, invoiceKey, nfeXml, type SupplierInvoice } from '../../supplier-invoice'

/**
 * The tax office's copies of suppliers' invoices. Any key gets one; how a key ends decides what goes wrong. Each of these
 * keys can be typed: 40 times the same digit and then the ending.
 */
const endings: Record<string, (key: string) => string | Promise<string>> = {
  // Nobody has confirmed the purchase yet, so that there is no more than a summary.
  '0001': key => `<resNFe><chNFe>${key}</chNFe><xNome>Distribuidora Zumbá</xNome></resNFe>`,
  '0002': key => nfeXml(invoiceOf(invoiceKey({ lines: [], number: key.slice(25, 34) }))),
  '0003': async key => {
    await wait(15_000)
    return nfeXml(invoiceOf(key))
  },
  // A long one: every other line brings what a shop with thousands of products may know.
  '0300': key => nfeXml({ key, number: '300', lines: Array.from({ length: 300 }, (_, at) => longLine(at)) }),
  '0004': () => {
    throw new Refusal(422, 'Rejeição: 656 - Consumo Indevido. Tente novamente após uma hora.')
  },
}

export const purchaseRoutes: CompanyRoutes = {
  'POST /api/fiscal/purchase/fetch-by-key': async ({ body }) => {
    const key = text(body.accessKey)
    if (!isAccessKey(key)) throw new Refusal(422, 'Informe a chave completa da NF-e, com 44 dígitos.')
    const xml = await (endings[key.slice(-4)]?.(key) ?? nfeXml(invoiceOf(key)))
    const sha256 = createHash('sha256').update(xml).digest('hex')
    return { ok: true, contentBase64: Buffer.from(xml).toString('base64'), source: 'sefaz_dist_dfe', sha256 }
  },
}

const words = ['Arroz', 'Cerveja', 'Biscoito', 'Sabonete', 'Caderno', 'Queijo', 'Vinho', 'Fralda']

function longLine(at: number): InvoicedLine {
  const figures = `7891${String(at * 37).padStart(8, '0')}`
  const ean = Array.from({ length: 10 }, (_, digit) => `${figures}${digit}`).find(validBarcode)
  const name = `${words[at % words.length]!.toUpperCase()} PREMIUM ${100 + at}G`
  return { code: `P${at}`, name, quantity: 1 + (at % 9), price: 3.5 + (at % 40), ...(at % 2 && { ean }) }
}

/** Goods that the example shop sells already, and two that the shared product base alone knows. */
const invoiceOf = (key: string): SupplierInvoice => ({
  key,
  number: String(Number(key.slice(25, 34)) || 1),
  series: String(Number(key.slice(22, 25)) || 1),
  lines: [
    { code: 'ZC2L', name: 'REFRIG ZUMBA COLA PET 2L', ean: '7890000000062', unit: 'UN', quantity: 24, price: 5.65 },
    { code: 'GZL350', name: 'GUARANA ZUMBA LATA 350ML', ean: '7890000000079', unit: 'FD12', quantity: 4, price: 28.2 },
    { code: 'ZL2L', name: 'REFRIG ZUMBA LARANJA PET 2L', ean: '7890000990011', unit: 'UN', quantity: 12, price: 5.4 },
    { code: 'TRV473', name: 'ENERG TROVAO LATA 473ML', ean: '7890000990035', unit: 'CX6', quantity: 2, price: 38.4 },
  ],
  installments: [{ dueDate: '2026-12-10', amount: 390 }],
})
