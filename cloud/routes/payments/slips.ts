/*
 * Makes up a bank slip from an amount, a payer and a due date, and returns the charge fields that
 * describe it. newSlip derives the number, the barcode and the typed line, then hands the printed
 * lines to the caller's keepFile, as an HTML page for 'pagbank' and as a PDF otherwise. The PDF is
 * assembled by hand, so its offsets and lengths have to match the bytes written.
 */
import { dayText } from '../../../common/dates'
import { type CompanyAsk, number, text } from '../../ask'
import type { Charge } from '../../state'

/** A bank slip for a shop that exists nowhere: its number, what is typed to pay it, and its document. */
export function newSlip({ body, company, keepFile }: CompanyAsk): Partial<Charge> {
  const paymentId = String(Date.now() * 100 + (company.charges.length % 100))
  const cents = number(body.amountCents)
  // 4 + 15 + 25 digits make the 44 that the split below counts on; 1990 cents fill the middle as
  // 000000000001990.
  const boletoBarcode = `0009${String(cents).padStart(15, '0')}${paymentId.padStart(25, '0')}`
  const boletoLine = boletoBarcode.replace(/^(.{10})(.{11})(.{11})(.)(.+)$/, '$1 $2 $3 $4 $5')
  const content = [
    'Boleto bancário',
    company.name,
    `Pagador: ${text(body.payerName)}`,
    `Vencimento: ${dayText(body.dueDate)}`,
    `Valor: R$ ${(cents / 100).toFixed(2).replace('.', ',')}`,
    `Linha digitável: ${boletoLine}`,
  ]
  // One provider gives out files, the other one pages.
  const { url } =
    body.provider === 'pagbank' ? keepFile(page(content), 'text/html') : keepFile(pdf(content), 'application/pdf')
  return { paymentId, boletoLine, boletoBarcode, paymentUrl: url }
}

const page = (content: string[]): Buffer =>
  Buffer.from(
    `<!doctype html><meta charset="utf-8"><title>Boleto</title>${content.map(line => `<p>${line}</p>`).join('')}`,
  )

/** One sheet with a few lines of text. */
function pdf(content: string[]): Buffer {
  // Parentheses delimit strings in a PDF, so they and the backslash are escaped; T* steps down by
  // the 22 points set with TL.
  const lines = content.map(line => `(${line.replace(/[\\()]/g, '\\$&')}) Tj T*`).join('\n')
  const text = `BT /F1 12 Tf 60 780 Td 22 TL\n${lines}\nET`
  // The place in this list is the object's number: '4 0 R' means the fourth entry. Length may
  // count characters because latin1 writes one byte for each.
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
    '<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents 4 0 R /Resources << /Font << /F1 5 0 R >> >> >>',
    `<< /Length ${text.length} >>\nstream\n${text}\nendstream`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding /WinAnsiEncoding >>',
  ]
  let file = '%PDF-1.4\n'
  const places = objects.map((object, index) => {
    // Read before the object is appended, so the first one is 9, the length of the header line.
    const place = file.length
    file += `${index + 1} 0 obj\n${object}\nendobj\n`
    return `${String(place).padStart(10, '0')} 00000 n \n`
  })
  const end = `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${places.join('')}trailer\n<< /Size ${objects.length + 1} /Root 1 0 R >>\nstartxref\n${file.length}\n%%EOF\n`
  return Buffer.from(file + end, 'latin1')
}
