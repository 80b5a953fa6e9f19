/*
 * Feeds hand-built PDF fragments to the text reader: string notations, packed and plain streams,
 * and one file that unpacks far too large.
 */
import { randomBytes } from 'node:crypto'
import { deflateRawSync, deflateSync } from 'node:zlib'
import { expect, test } from 'vitest'
import { pdfText } from './pdf-text'

/**
 * The stated length is arbitrary, since the reader looks for `endstream` instead.
 */
const stream = (content: Buffer, end = '\nendstream\n') =>
  Buffer.concat([Buffer.from('4 0 obj << /Length 9 >>\r\nstream\r\n'), content, Buffer.from(end)])
const page = (text: string) => Buffer.from(`BT /F1 9 Tf 40 700 Td ${text} ET`, 'latin1')

// The 501-character string is one over the limit and is dropped, while the one of 500 is kept.
test.each([
  ['(Beneficiário) Tj', 'Beneficiário'],
  ['[(34191.7) -20 (9001)] TJ', '34191.7\n9001'],
  [String.raw`(R\$ 1 \(um\) \101\\101) Tj`, String.raw`R\$ 1 (um) A\101`],
  [`(${'x'.repeat(501)}) (${'y'.repeat(500)}) Tj`, 'y'.repeat(500)],
  ['<FEFF00C100670075> <FEFF00C1006700> <4F6C6121> Tj', 'Águ\nOla!'],
])('the strings of %j', async (commands, text) => {
  expect(await pdfText(stream(page(commands)))).toBe(text)
})

test('packed pages are read, and nothing of what isn’t on them', async () => {
  const file = Buffer.concat([
    Buffer.from('%PDF-1.4\n<< /Author (Contador \\(CRC\\) Silva LTDA) /ID [<30313233> <30313233>] >>\n'),
    stream(deflateSync(page('(um) Tj')), 'endstream'),
    stream(randomBytes(300_000)), // a photo
    stream(deflateSync(randomBytes(300_000))),
    stream(deflateRawSync(page('(dois) Tj'))),
    stream(page('(três) Tj')),
  ])
  expect(await pdfText(file)).toBe('um\ndois\ntrês')
})

test('a file that unpacks to gigabytes is given up soon', async () => {
  // Each of these unpacks to 16 MB, over the 2 MB limit, and is charged 2 MB of the 64 MB allowed,
  // so reading stops after 32 of the 1200.
  const bomb = stream(deflateSync(Buffer.alloc(16 * 1024 * 1024, '(1) Tj ')))
  expect(await pdfText(Buffer.concat([stream(page('(um) Tj')), ...Array<Buffer>(1200).fill(bomb)]))).toBe('um')
}, 10_000)
