import { expect, test } from 'vitest'
import { nfeXml, type SupplierInvoice } from '../../../tests/invoice-files'
import { invoiceText, parseIncomingNfeXml } from './read'

const line = { code: 'CER600', name: 'Cerveja Colibri 600 ml', ean: '7890000000093', quantity: 2, price: 82.8 }

/** One line written by hand, where the way it is written matters. */
const note = (det: string, totals = '', rest = '') =>
  `<NFe><infNFe>${det}<ICMSTot>${totals}</ICMSTot>${rest}</infNFe></NFe>`
const det = (prod: string, taxes = '') => `<det nItem="7"><prod>${prod}</prod>${taxes}</det>`

test('an invoice is read with its issuer, its codes, its taxes and its installments', () => {
  const lines = [{ ...line, unit: 'CX12', ncm: '2203.00.00', discount: 5.6, icmsSt: 12.5, ipi: 4 }]
  const installments = [
    { dueDate: '2026-02-15', amount: 90 },
    { dueDate: '2026-03-15', amount: 96.5 },
  ]
  const invoice = parseIncomingNfeXml(`\uFEFF${nfeXml({ number: '4821', lines, freight: 10, installments })}`, 'a.xml')
  expect(invoice).toMatchObject({
    fileName: 'a.xml',
    accessKey: expect.stringMatching(/^3526019876543200019855001000004821\d{10}$/),
    number: '4821',
    issueDate: '2026-01-15',
    issuer: { document: '98765432000198', tradeName: 'Distribuidora Zumbá', city: 'São Paulo', zipCode: '04321000' },
    subtotal: 165.6,
    taxes: 16.5,
    total: 186.5,
    calculationDifference: 0,
    integrityOk: true,
    installments: [
      { number: '001', ...installments[0] },
      { number: '002', ...installments[1] },
    ],
  })
  // Neither taxes nor freight are what the goods cost.
  expect(invoice.items[0]).toMatchObject({
    itemNumber: 1,
    ean: '7890000000093',
    ncm: '22030000',
    officialLineTotal: 186.5,
    productCostLineTotal: 160,
    realUnitCost: 80,
    packageConversion: { keepUnit: 'CX', unitsPerPackage: 12, suggestedQuantity: 24, suggestedUnitCost: 6.666667 },
    fiscalData: { icmsSt: 12.5, taxRate: 18, commercialUnit: 'CX12' },
  })
})

test.each<[string, string, (xml: string) => Buffer]>([
  ['Latin-1', 'ISO-8859-1', xml => Buffer.from(xml, 'latin1')],
  ['old Windows letters under a wrong name', 'UTF-8', xml => Buffer.from(xml, 'latin1')],
  ['UTF-16', 'utf-16', xml => Buffer.from(`\uFEFF${xml}`, 'utf16le')],
])('a file in %s keeps its names, and its text is read again', (_, alphabet, write) => {
  const written = nfeXml({ lines: [{ name: 'Espaçador à prova d´água', quantity: 1, price: 5 }] })
  const xml = written.replace('encoding="UTF-8"', `encoding = '${alphabet}'`)
  const text = invoiceText(write(xml))
  expect(text).toContain("encoding = 'UTF-8'")
  for (const kept of [text, invoiceText(Buffer.from(text))])
    expect(parseIncomingNfeXml(kept).items[0]!.description).toBe('Espaçador à prova d´água')
})

test('what the total has more than the lines is spread over them in whole cents', () => {
  const lines = Array.from({ length: 3 }, () => ({ name: 'Bala', quantity: 1, price: 33.33 }))
  const shares = (total: number, count = 3) =>
    parseIncomingNfeXml(nfeXml({ lines: lines.slice(0, count), total })).items.map(item => item.allocatedResidual)
  expect(shares(100)).toEqual([0, 0.01, 0])
  expect(shares(66.65, 2).map(share => share + 0)).toEqual([0, -0.01])
})

const wholesale: SupplierInvoice = {
  lines: [
    { name: 'Vinho', quantity: 10, price: 200, ibs: 20, cbs: 180, selectiveTax: 30 },
    { name: 'Arroz', quantity: 100, price: 10, ipi: 5 },
  ],
}
const in2027: SupplierInvoice = { ...wholesale, issuedAt: '2027-01-04T09:00:00-03:00' }
const billed = (amount: number) => ({ installments: [{ dueDate: '2027-02-04', amount }] })
const silent = (xml: string) => xml.replace(/<vNFTot>.*<\/vNFTot>/, '')

test.each<[string, string, number]>([
  ['in a total of their own', nfeXml(in2027), 3235],
  ['in the bills alone', silent(nfeXml({ ...wholesale, ...billed(3235) })), 3235],
  ['by their year alone', silent(nfeXml(in2027)), 3235],
  [
    'by their year, whatever the empty total says',
    silent(nfeXml(in2027)).replace('</total>', '<vNFTot>0.00</vNFTot></total>'),
    3235,
  ],
  ['nowhere in 2026', nfeXml(wholesale), 3005],
  ['nowhere in the bills', silent(nfeXml({ ...in2027, ...billed(3005) })), 3005],
])('new taxes stand %s, and belong to the line that carries them', (_, xml, total) => {
  const invoice = parseIncomingNfeXml(xml)
  const charged = total - 3005
  expect(invoice).toMatchObject({ total, taxes: 5 + charged, calculationDifference: 0, integrityOk: true })
  expect(invoice.items).toMatchObject([
    { officialLineTotal: 2000 + charged, productCostLineTotal: 2000, allocatedResidual: 0 },
    { officialLineTotal: 1005, productCostLineTotal: 1000, allocatedResidual: 0 },
  ])
})

test.each<[string, string, object]>([
  ['prefixes and capitals', '<n:XPROD>Caf&#xe9; &amp;amp; Leite</N:xProd>', { description: 'Café &amp; Leite' }],
  ['a text in its own wrapping', '<xProd><![CDATA[Pão <b>]]></xProd>', { description: 'Pão <b>' }],
  ['an empty element before a full one', '<cEAN/><xProd>Pão</xProd>', { description: 'Pão', ean: '' }],
  ['a longer name that begins alike', '<vProdX>9</vProdX><vProd>2</vProd>', { productCostLineTotal: 2 }],
  ['a comma', '<qCom>12,50</qCom>', { quantity: 12.5 }],
  ['less than nothing', '<qCom>-3</qCom><qTrib>5</qTrib>', { quantity: 5, quantityMissing: false }],
  ['no total of its own', '<qCom>4</qCom><vUnCom>2.5</vUnCom>', { productCostLineTotal: 10, realUnitCost: 2.5 }],
  [
    'a wrong code and a right one',
    '<cEAN>7890000000092</cEAN><cEANTrib>78900000 00093</cEANTrib>',
    { ean: '7890000000093' },
  ],
  ['zeros for a code', '<cEAN>0000000000000</cEAN>', { ean: '' }],
])('a line with %s is understood', (_, prod, item) => {
  expect(parseIncomingNfeXml(note(det(prod))).items[0]).toMatchObject({ itemNumber: 7, ...item })
})

const good = nfeXml({ lines: [line, line] })
const noInvoice = 'O arquivo selecionado não contém uma NF-e válida.'

test.each<[string, string, string]>([
  ['nothing', '', noInvoice],
  ['a mere summary', '<resNFe><chNFe>1</chNFe></resNFe>', noInvoice],
  ['one cut in its first line', good.slice(0, good.indexOf('</prod>')), noInvoice],
  ['one cut between two lines', good.slice(0, good.indexOf('<det nItem="2"')), noInvoice],
  ['two invoices', good + good, noInvoice],
  [
    'a line that does not end',
    good.replace('</det>', ''),
    'Nem todas as linhas da NF-e foram processadas. A importação foi interrompida.',
  ],
  ['no lines', '<NFe><infNFe></infNFe></NFe>', 'A NF-e não possui linhas de produtos para importar.'],
  [
    'a short key',
    note(det(''), '', '<chNFe>123</chNFe>'),
    'A chave de acesso encontrada no XML não possui 44 dígitos.',
  ],
  [
    'more discount than goods',
    note(det('<vProd>5</vProd><vDesc>9</vDesc>')),
    'O custo calculado do item 7 ficou negativo. Confira descontos e valores da NF-e.',
  ],
  [
    'an impossible amount',
    note(det('<qCom>1e9</qCom>')),
    'Confira os valores: nenhum preço, custo, total ou estoque pode passar de 999.999.999,99.',
  ],
  [
    'an impossible character',
    note(det('<xProd>&#x110000;</xProd>')),
    'A NF-e contém um caractere inválido. Peça o arquivo novamente ao fornecedor.',
  ],
])('%s is refused in a sentence', (_, xml, refusal) => {
  expect(() => parseIncomingNfeXml(xml)).toThrow(refusal)
})

test.each(['<det><prod>', '<', '<a-', '<![CDATA['])('a large file full of "%s" is refused in good time', piece => {
  const rubbish = piece.repeat((24 * 1024 * 1024) / piece.length)
  for (const xml of [`<NFe><infNFe>${rubbish}`, note(det('') + rubbish)]) {
    const started = performance.now()
    expect(() => parseIncomingNfeXml(xml)).toThrow(/NF-e/)
    expect(performance.now() - started).toBeLessThan(20_000)
  }
})
