/*
 * Renders the code to static markup: a base64 picture becomes an image with a data URL, text alone
 * keeps the waiting words.
 */
import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test } from 'vitest'
import { QrCode } from './QrCode'

test.each([
  ['a picture', { qrCodeBase64: 'AAAA' }, '<img class="qr" src="data:image/png;base64,AAAA"'],
  ['only its text', { copyPaste: '000201' }, 'Preparando QR Code...'],
])('a charge with %s', (_, pix, shown) => {
  expect(renderToStaticMarkup(<QrCode charge={{ pix }} alt="" waiting="Preparando QR Code..." />)).toContain(shown)
})
