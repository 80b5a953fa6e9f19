/*
 * Checks what is made of the text of photographed invoices: the head, the goods, the access key,
 * the warnings and the time it takes. Plain strings go in, so neither a picture nor a shop is
 * needed. The keys come from a helper and carry the number, series and issuer that the results are
 * compared with.
 */
import { expect, test } from 'vitest'
import { invoiceKey } from '../../../../tests/invoice-files'
import { readInvoicePhotos } from './draft'

const key = invoiceKey({ number: '48217', series: '2', lines: [] })
const spaced = key.replace(/(\d{4})/g, '$1 ')

test('two pages become one purchase, with what is doubtful said', () => {
  // The line of headings has the shape of a row and must be dropped for its words. The coffee is
  // spread over two lines: "1.000,5" has a comma, so its dot marks thousands, while "3.500" has
  // none and is 3.5.
  const first = `DANFE  SÉRIE 2 CHAVE DE ACESSO
    1 ${spaced}
    DATA DA EMISSÃO: 11/03/2026
    EMITENTE: Distribuidora Zumbá
    DESCRIÇÃO DOS PRODUTOS UN 1 1 1
    001 ARROZ TIPO 1 19059090 102 5102 UN 2 15,90 31,80 0,00
    7891000000017 CAFÉ SABIÁ DA SERRA 500G
    Und 1.000,5 3.500 3.501,75`
  // The goods are 31.80 + 3501.75 = 3533.55. With 10 of freight and 3 of discount that makes
  // 3540.55, five cents below the printed total, which is enough for the warning.
  const second = `${key}\r\nVALOR DO FRETE 10,00\r\nDESCONTO R$ 3,00\r\nValor total da nota\r\nR$ 3.540,60`
  expect(readInvoicePhotos([first, second])).toMatchObject({
    draft: {
      invoiceNumber: '48217',
      invoiceSeries: '2',
      issueDate: '2026-03-11',
      accessKey: key,
      issuerName: 'Distribuidora Zumbá',
      issuerDocument: key.slice(6, 20),
      freight: 10,
      discount: 3,
      total: 3540.6,
    },
    items: [
      {
        description: 'ARROZ TIPO 1',
        productCode: '001',
        barcode: '',
        ncm: '19059090',
        cfop: '5102',
        unit: 'UN',
        page: 1,
      },
      {
        description: 'CAFÉ SABIÁ DA SERRA 500G',
        barcode: '7891000000017',
        quantity: 1000.5,
        unitCost: 3.5,
        total: 3501.75,
        needsReview: false,
      },
    ],
    subtotal: 3533.55,
    difference: 0.05,
    pageCount: 2,
    warnings: [expect.stringMatching(/^O total reconhecido difere/)],
  })
  // A printed number loses its dots but keeps its zeros. The two warnings are for the missing
  // goods and the missing total.
  const nothing = readInvoicePhotos(['NF-e Nº 000.048.217', ''])
  expect(nothing).toMatchObject({ draft: { invoiceNumber: '000048217', total: null }, items: [], difference: null })
  expect(nothing.warnings).toHaveLength(2)
})

const issuer = { document: '12ABC34501DE35', name: 'Atacado Novo' }
const withLetters = invoiceKey({ number: '48217', issuer, lines: [] })
const inSmall = withLetters.toLowerCase().replace(/(.{4})/g, '$1 ')

// A key of full length whose last digit is wrong is still given back as it was read. Nine codes of
// 8 figures are long enough together to hide a key, but none proves itself among them.
test.each([
  ['one key on every page', [spaced, key], key],
  ['letters that were read as small ones', [`CHAVE DE ACESSO\n1 ${inSmall}\nSERIE 1`], withLetters],
  ['letters, broken into two lines', [`SERIE 2\n${inSmall.slice(0, 25)}\n${inSmall.slice(25)}\nUN 2`], withLetters],
  ['broken into two lines, a figure before it', [`7\n${key.slice(0, 20)}\n${key.slice(20)}`], key],
  [
    'one digit misread',
    [`${key.slice(0, 43)}${(Number(key[43]) + 1) % 10}`],
    `${key.slice(0, 43)}${(Number(key[43]) + 1) % 10}`,
  ],
  ['figures of a column that are no key', ['22021000\n'.repeat(9)], ''],
])('the access key: %s', (_, pages, read) => {
  expect(readInvoicePhotos(pages).draft.accessKey).toBe(read)
})

test('photos of two invoices are refused', () => {
  const other = invoiceKey({ number: '48218', lines: [] })
  for (const second of [other, withLetters])
    expect(() => readInvoicePhotos([key, second])).toThrow('As fotos contêm chaves de notas diferentes.')
})

test('an issuer is known by the letters of its CNPJ, with a key and without', () => {
  for (const page of [withLetters, 'CNPJ: 12.abc.345/01DE-35'])
    expect(readInvoicePhotos([page]).draft.issuerDocument).toBe(issuer.document)
})

test('a page of nothing but figures, blanks or letters is read at once', () => {
  const begun = performance.now()
  // Each sample is repeated to about 100,000 signs. A pattern that starts again at every sign and
  // runs to the end each time would go far beyond the limit, which holds for all samples together.
  for (const long of ['1', '9 ', '.', ' ', 'EMISSAO ', 'UN 1 1 ', 'a'])
    readInvoicePhotos([`DESCONTO ${long.repeat(100_000 / long.length)}x`])
  expect(performance.now() - begun).toBeLessThan(3000)
})
