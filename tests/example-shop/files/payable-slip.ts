/*
 * Writes a one-page bank slip as a PDF by hand, without a PDF library. payableSlipPdf turns the
 * slip into drawing commands, with slipLine supplying the long row of digits, and pdfOf wraps them
 * into the objects and the table of offsets that a PDF needs. Text is kept as latin1 throughout,
 * so that one character is one byte.
 */
import { deflateSync } from 'node:zlib'
import { daysFromTo } from '../../../common/dates'
import { currency, toCents } from '../../../common/money'
import { companyRecord } from '../record'

type PayableSlip = {
  supplier: string
  /** With its marks, as slips print it. */
  supplierDocument: string
  amount: number
  /** From 2025-02-22 on. */
  dueDate: string
  documentNumber: string
}

/** A digit that proves those before it. */
function withProof(digits: string): string {
  // From the right, digits count double and single in turn, and a product of two digits adds both:
  // 7 gives 14, so 5. For "12" the sum is 4 + 1, and the proof is 5.
  const sum = [...digits].reverse().reduce((total, digit, at) => {
    const product = Number(digit) * (at % 2 ? 1 : 2)
    return total + Math.floor(product / 10) + (product % 10)
  }, 0)
  // The outer remainder turns 10 into 0 when the sum already ends in 0.
  return digits + ((10 - (sum % 10)) % 10)
}

/** The digits by which the slip is paid, as they are printed. */
function slipLine({ amount, dueDate, documentNumber }: PayableSlip): string {
  // Always 25 digits: "4821-7" becomes 48217 behind twenty zeros, and a longer number keeps its
  // end.
  const own = documentNumber.replace(/\D/g, '').padStart(25, '0').slice(-25)
  const fields = [`3419${own.slice(0, 5)}`, own.slice(5, 15), own.slice(15)].map(withProof)
  // 2025-02-22 itself gives 1000 and the next day 1001; an amount of 486.40 follows as 0000048640.
  const factor = daysFromTo('2025-02-22', dueDate) + 1000
  return `${fields.map(field => `${field.slice(0, 5)}.${field.slice(5)}`).join(' ')} 1 ${factor}${String(toCents(amount)).padStart(10, '0')}`
}

/** A bank slip as suppliers send it: one page of text in a PDF file. */
export function payableSlipPdf(slip: PayableSlip): Buffer {
  const day = slip.dueDate.split('-').reverse().join('/')
  // Measured from the lower left corner of the page. The left cells end at 400, where the right
  // ones begin, and rows are 30 apart, just the height of a box.
  const cells: [x: number, y: number, width: number, label: string, value: string][] = [
    [40, 730, 360, 'Beneficiário', slip.supplier],
    [400, 730, 155, 'Vencimento', day],
    [40, 700, 360, 'CPF/CNPJ do beneficiário', slip.supplierDocument],
    [400, 700, 155, 'Valor do documento', currency(slip.amount).replace('\u00a0', ' ')],
    [40, 670, 360, 'Número do documento', slip.documentNumber],
    [400, 670, 155, 'Carteira', '109'],
    [40, 640, 515, 'Pagador', `${companyRecord.company_name} - CNPJ ${companyRecord.company_document}`],
  ]
  // Brackets and backslashes get a backslash, as a bare bracket could end the PDF text too early.
  const write = (x: number, y: number, size: number, text: string) =>
    `BT /F1 ${size} Tf ${x} ${y} Td (${text.replace(/[\\()]/g, '\\$&')}) Tj ET`
  const page = [
    write(40, 772, 14, 'Itaú'),
    write(90, 772, 14, '341-7'),
    write(150, 772, 11, slipLine(slip)),
    ...cells.flatMap(([x, y, width, label, value]) => [
      `${x} ${y} ${width} 30 re S`,
      write(x + 4, y + 21, 7, label),
      write(x + 4, y + 7, 10, value),
    ]),
  ].join('\n')
  return pdfOf(Buffer.from(page, 'latin1'))
}

function pdfOf(page: Buffer): Buffer {
  const packed = deflateSync(page)
  // An object's number is its position plus one, and the references in the texts rely on it: the
  // page names 4 as font and 5 as content.
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
    `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents 5 0 R /Resources << /Font << /F1 4 0 R >> >> >>`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding /WinAnsiEncoding >>',
    `<< /Length ${packed.length} /Filter /FlateDecode >>\nstream\n${packed.toString('latin1')}\nendstream`,
  ]
  let file = '%PDF-1.4\n'
  // The offset is taken before the object is appended. Each entry must be exactly 20 bytes, so the
  // space before its line break belongs there.
  const places = objects.map((object, at) => {
    const place = file.length
    file += `${at + 1} 0 obj\n${object}\nendobj\n`
    return `${String(place).padStart(10, '0')} 00000 n \n`
  })
  const end = file.length
  file += `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${places.join('')}`
  file += `trailer\n<< /Size ${objects.length + 1} /Root 1 0 R /Info << /Author (Contabilidade Souza LTDA) >> >>\nstartxref\n${end}\n%%EOF\n`
  return Buffer.from(file, 'latin1')
}
