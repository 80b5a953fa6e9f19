/*
 * Checks what the native driver path sends to its helper process and how it treats the answers.
 * Each test opens a fresh shop whose process starter is wrapped: the child reports itself ready,
 * and a request written to it is answered with whatever the shared answer holds at that moment.
 * The request's picture is kept on the way for later checks.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, type Shop } from '../../../tests/shop'
import { type NativeRequest, printRasterWithNativeWindowsDriver } from './native'

let shop: Shop
/** How the helper answers a request, and the picture that it was given. */
let answer: object
let picture: Buffer
beforeEach(async () => {
  shop = await openShop()
  const start = shop.machine.start
  shop.machine.start = (...call) => {
    const child = start(...call)
    const memory = shop.machine.children.at(-1)!
    memory.onWrite = line => {
      const { id, arguments: sent } = JSON.parse(line)
      // Read while the request is still open, since the printing function deletes the file once it
      // has its answer.
      picture = readFileSync(sent.ImagePath)
      memory.says(JSON.stringify({ id, ...answer }))
    }
    // Put off by one turn, so that the caller already holds the child when the ready line arrives.
    setImmediate(() => memory.says('{"ready":true}'))
    return child
  }
  answer = { ok: true, result: { ok: true, printerName: 'POS-80', pagesRendered: 1 } }
})
afterEach(() => shop.close())

const receipt = (width = 544, height = 2000) => shop.desktop.paper.capture({ x: 0, y: 0, width, height })
const requests = () => shop.machine.children.flatMap(({ written }) => written.map(line => JSON.parse(line)))

test.each<[string, NativeRequest, object]>([
  ['the usual', {}, { PaperWidthMm: 80, ContentWidthMm: 68, PageHeightMm: 256, Alignment: 'center', Copies: 1 }],
  [
    'a narrow roll, too many copies',
    { paperWidthMm: 58, contentWidthMm: 90, alignment: 'RIGHT', copies: 7 },
    { PaperWidthMm: 58, ContentWidthMm: 58, PageHeightMm: 220, Alignment: 'right', Copies: 3 },
  ],
  [
    'a name that looks like a command',
    { printerName: 'Balcão"; Remove-Item C:\\ #', copies: 0 },
    { PrinterName: 'Balcão"; Remove-Item C:\\ #', Copies: 1 },
  ],
])('a receipt for the driver: %s', async (_, request, parameters) => {
  await expect(printRasterWithNativeWindowsDriver(receipt(), request)).resolves.toMatchObject({ printerName: 'POS-80' })
  expect(requests()[0].arguments).toMatchObject(parameters)
  expect(shop.machine.calls[0]!.args.join(' ')).not.toContain('Remove-Item')
  expect(picture.subarray(1, 4).toString()).toBe('PNG')
})

test.each([
  [{ ok: false, error: 'Sem papel.' }, undefined, 'não conseguiu imprimir o cupom: Sem papel.'],
  [{ ok: false, error: 'Sem papel.', mayHavePrinted: true }, 'PRINT_DELIVERY_UNCERTAIN', 'Sem papel.'],
  [{ ok: true, result: null }, 'PRINT_DELIVERY_UNCERTAIN', 'não confirmou'],
])('a driver’s answer that is no success: %o', async (failed, code, message) => {
  answer = failed
  // The rejection becomes a value, so code and message can be compared together. A plain Error has
  // no code, hence undefined in the first row.
  const failure = await printRasterWithNativeWindowsDriver(receipt(), {}).catch(error => error)
  expect([failure.code, failure.message]).toEqual([code, expect.stringContaining(message)])
  const left = readdirSync(dirname(requests()[0].arguments.ImagePath))
  // The script may stay in this folder for the next receipt; the picture may not, even after a
  // failure.
  expect(left.filter(name => name.endsWith('.png'))).toEqual([])
})

// 20 by 20 pixels of four bytes, all 255. The check for ink comes before any process is started,
// so no call is recorded.
test('an empty picture is no receipt', async () => {
  const blank = shop.desktop.pictureFrom(new Uint8Array(400 * 4).fill(255), 20, 20)
  await expect(printRasterWithNativeWindowsDriver(blank, {})).rejects.toThrow('ficou vazia')
  expect(shop.machine.calls).toEqual([])
})
