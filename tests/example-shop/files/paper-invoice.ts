/*
 * Makes one delivery in two forms: the XML of its invoice, and photos of the same invoice on
 * paper. Both start from delivery, so they agree in number, lines and key as long as the caller
 * passes the same issuedAt. For the photos, pagesOf writes two pages of HTML, onTable lays each on
 * a table top, and a hidden window of the desktop renders and captures them.
 */
import { type InvoicedLine, invoiceKey, nfeXml, type SupplierInvoice } from '../../../cloud/supplier-invoice'
import { documentText } from '../../../common/documents'
import type { Desktop } from '../../../desktop/types'

const farm = {
  document: '65432100000132',
  name: 'Sítio Três Ipês Hortaliças Ltda',
  tradeName: 'Sítio Três Ipês',
  city: 'Ibiúna',
  state: 'SP',
}

const line = (code: string, name: string, unit: string, quantity: number, price: number, ncm: string) => ({
  code,
  name,
  unit,
  quantity,
  price,
  ncm,
})

/** A delivery that came with nothing but paper. Its file can be had a day later. */
const delivery = (issuedAt: string): SupplierInvoice => ({
  number: '3307',
  issuer: farm,
  issuedAt,
  freight: 12,
  lines: [
    line('101', 'BANANA PRATA', 'KG', 22, 3.95, '08039000'),
    line('104', 'TOMATE ITALIANO', 'KG', 18.5, 5.4, '07020000'),
    line('117', 'ALFACE CRESPA', 'UN', 30, 1.8, '07051900'),
    line('122', 'OVOS CAIPIRAS 10', 'UN', 24, 8.9, '04072100'),
    line('131', 'CHEIRO VERDE MAÇO', 'UN', 20, 1.5, '07099990'),
  ],
})

export const paperInvoiceXml = (issuedAt: string): string => nfeXml(delivery(issuedAt))

/**
 * The sheet in onTable is 1040 by 1480, which leaves 80 at each side and 60 above and below.
 * Change these together with its styles.
 */
const width = 1200
const height = 1600

/** Its two pages as somebody takes them with a phone: the last page first, and that one moved. */
export async function photographInvoice(desktop: Desktop, issuedAt: string): Promise<Uint8Array[]> {
  const [first, second] = pagesOf(delivery(issuedAt))
  // One window serves both pages, so each must be loaded and captured before the next is loaded.
  const window = desktop.open({ area: { x: 0, y: 0, width, height }, show: false, scripts: false })
  const photos: Uint8Array[] = []
  try {
    // The second text closes the transform and adds a filter of its own, which works because
    // onTable puts it into the style just before a semicolon.
    for (const [page, lens] of [
      [second!, 'rotate(1.2deg); filter: blur(3px)'],
      [first!, 'rotate(-0.8deg)'],
    ]) {
      // The encoding is needed: the colours contain "#", which would otherwise end the data
      // address and cut off the page.
      await window.load({ address: `data:text/html;charset=utf-8,${encodeURIComponent(onTable(page!, lens!))}` })
      photos.push(await (await window.capture()).jpeg(82))
    }
  } finally {
    // Runs after a failure too, so a caller that tries again doesn't leave a hidden window behind.
    // The error itself goes on to the caller.
    window.destroy()
  }
  return photos
}

/**
 * The sheet's padding lies within its size because of border-box. Cells from the seventh on,
 * quantity and the two values, are aligned to the right.
 */
const onTable = (page: string, lens: string) => `<!doctype html><style>
  body { margin: 0; background: linear-gradient(115deg, #8a6a4a, #6f5238); font: 20px Arial, sans-serif; color: #222; overflow: hidden }
  main { width: 1040px; height: 1480px; margin: 60px auto; padding: 40px; box-sizing: border-box; transform: ${lens};
    background: linear-gradient(200deg, #fdfcf8, #dcd8cf) }
  h1 { font-size: 28px; margin: 0 }  p { margin: 14px 0 }  small { font-size: 16px }
  table { width: 100%; border-collapse: collapse; margin: 30px 0 }  td, th { border: 1px solid #555; padding: 9px 6px; text-align: left }
  td:nth-child(n + 7) { text-align: right }
</style><main>${page}</main>`

/**
 * At least two decimals, with a comma: 86.9 becomes "86,90".
 */
const amount = (value: number) => value.toLocaleString('pt-BR', { minimumFractionDigits: 2 })

function pagesOf(invoice: SupplierInvoice): string[] {
  const { number, issuedAt = '', lines, freight = 0 } = invoice
  // The first ten characters are the date; time and zone are not printed.
  const [year, month, day] = issuedAt.slice(0, 10).split('-')
  // The key gets a space after every four digits, as it is read from paper.
  const head = (page: number) => `<h1>DANFE</h1><small>Documento auxiliar • folha ${page}/2</small>
    <p><b>NF-e Nº ${number} &nbsp; SÉRIE 1</b></p>
    <p>CHAVE DE ACESSO<br>${invoiceKey(invoice).replace(/(\d{4})/g, '$1 ')}</p>`
  // Cells and headings have no closing tags, which HTML allows.
  const goods = (
    rows: readonly InvoicedLine[],
  ) => `<table><tr><th>Código<th>Descrição<th>NCM<th>CST<th>CFOP<th>Un.<th>Qtd.<th>V. unit.<th>V. total</tr>
    ${rows
      .map(({ code, name, ncm, unit, quantity, price }) =>
        [
          code,
          name,
          ncm,
          '102',
          '5102',
          unit,
          quantity.toLocaleString('pt-BR'),
          amount(price),
          amount(quantity * price),
        ]
          .map(cell => `<td>${cell}`)
          .join(''),
      )
      .map(row => `<tr>${row}</tr>`)
      .join('')}</table>`
  // Freight and lines are enough here, as no line has a discount or a tax on top: 484.40 + 12
  // gives 496.40.
  const total = freight + lines.reduce((sum, { quantity, price }) => sum + quantity * price, 0)
  return [
    `${head(1)}<p>EMITENTE: ${farm.name}<br>CNPJ: ${documentText(farm.document)}</p>
     <p>DATA DA EMISSÃO: ${day}/${month}/${year}</p>${goods(lines.slice(0, 3))}`,
    `${head(2)}${goods(lines.slice(3))}<p>VALOR DO FRETE ${amount(freight)}</p><p><b>VALOR TOTAL DA NOTA ${amount(total)}</b></p>`,
  ]
}
