import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { deflateRawSync } from 'node:zlib'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { memoryDesktop } from '../../../../desktop/memory/desktop'
import { state } from '../../../frame/state'
import { asShown, withLeadingZeros } from './number-formats'
import { parseImportNumber } from './numbers'
import { spreadsheetObjectRows } from './object-rows'
import { openWorkbook, safeProductImportFile } from './workbook'

const folder = mkdtempSync(join(tmpdir(), 'sheets-'))
const { desktop, machine } = memoryDesktop()
beforeAll(() => void Object.assign(state, { desktop, machine }))
afterAll(() => {
  desktop.dispose()
  rmSync(folder, { recursive: true })
})

function file(name: string, content: string | Buffer): string {
  const path = join(folder, name)
  writeFileSync(path, content)
  return path
}

/** A packed document of these parts. */
function packed(parts: Record<string, string>): Buffer {
  const bodies: Buffer[] = []
  const list: Buffer[] = []
  let at = 0
  for (const [name, text] of Object.entries(parts)) {
    const data = deflateRawSync(text)
    const local = Buffer.alloc(30)
    local.writeUInt32LE(0x04034b50, 0)
    local.writeUInt16LE(name.length, 26)
    const entry = Buffer.alloc(46)
    entry.writeUInt32LE(0x02014b50, 0)
    entry.writeUInt16LE(8, 10)
    entry.writeUInt32LE(data.length, 20)
    entry.writeUInt16LE(name.length, 28)
    entry.writeUInt32LE(at, 42)
    bodies.push(local, Buffer.from(name), data)
    list.push(entry, Buffer.from(name))
    at += 30 + name.length + data.length
  }
  const end = Buffer.alloc(22)
  end.writeUInt32LE(0x06054b50, 0)
  end.writeUInt16LE(list.length / 2, 10)
  end.writeUInt32LE(at, 16)
  return Buffer.concat([...bodies, ...list, end])
}

/** As programs other than the common ones write it: prefixed names, texts after the sheets, places left out. */
const workbook = (rows: string, texts = '') =>
  packed({
    'xl/workbook.xml': `<x:workbook xmlns:x="m" xmlns:r="r"><x:sheets><x:sheet name="A &gt; B" sheetId="1" r:id="R1"/></x:sheets></x:workbook>`,
    'xl/_rels/workbook.xml.rels':
      '<Relationships><Relationship Id="R1" Type="t/worksheet" Target="/xl/worksheets/one.xml"/><Relationship Id="R2" Type="t/styles" Target="styles.xml"/><Relationship Id="R3" Type="t/sharedStrings" Target="sharedStrings.xml"/></Relationships>',
    'xl/worksheets/one.xml': `<x:worksheet><x:dimension ref="A1"/><x:sheetData>${rows}</x:sheetData></x:worksheet>`,
    'xl/styles.xml':
      '<x:styleSheet><x:numFmts><x:numFmt numFmtId="170" formatCode="00000000"/></x:numFmts><x:cellXfs><x:xf/><x:xf numFmtId="170"/><x:xf numFmtId="14"/></x:cellXfs></x:styleSheet>',
    'xl/sharedStrings.xml': `<x:sst>${texts}</x:sst>`,
  })

async function read(path: string, rule = withLeadingZeros) {
  const opened = await openWorkbook(path)
  return { names: opened.sheetNames, rows: await opened.rows(opened.sheetNames[0]!, rule) }
}

test('reads a new workbook, whoever wrote it', async () => {
  const texts =
    '<x:si><x:t>Pão</x:t></x:si><x:si><x:r><x:t>Sua </x:t></x:r><x:r><x:t xml:space="preserve">&amp; meu_x000D_</x:t></x:r><x:rPh><x:t>não</x:t></x:rPh></x:si>'
  const rows = `<x:row r="3"><x:c r="B3" t="s"><x:v>0</x:v></x:c><x:c r="D3" s="1"><x:v>123</x:v></x:c><x:c s="2"><x:v>46387</x:v></x:c></x:row>
    <x:row/><x:row><x:c t="s"><x:v>1</x:v></x:c><x:c t="inlineStr"><x:is><x:t>=1+1</x:t></x:is></x:c><x:c t="b"><x:v>0</x:v></x:c><x:c><x:f>A1*2</x:f><x:v>2.5</x:v></x:c><x:c><x:f>A1</x:f></x:c><x:c t="e"><x:v>#N/A</x:v></x:c></x:row>`
  const path = file('outro.xlsx', workbook(rows, texts))
  expect(await read(path)).toEqual({
    names: ['A > B'],
    rows: [
      { row: 3, cells: ['', 'Pão', '', '00000123', 46387] },
      {
        row: 5,
        cells: ['Sua & meu\r', '=1+1', 'false', 2.5, 'fórmula', '#N/A'],
        failed: new Map([
          [4, 'fórmula'],
          [5, '#N/A'],
        ]),
      },
    ],
  })
  expect((await read(path, asShown)).rows[0]!.cells).toEqual(['', 'Pão', '', '00000123', '31/12/2026'])
})

test('reads an old workbook', async () => {
  const { names, rows } = await read(join(import.meta.dirname, 'samples', 'old-workbook.xls'))
  expect(names).toEqual(['Preços de março', 'Vazia'])
  expect(rows.slice(1, 3)).toEqual([
    { row: 3, cells: ['Açaí “grande” 日本', '0008531700002', 12.5, 46387, 'false'] },
    { row: 4, cells: ['Inteiros', 100, -7] },
  ])
  const long = rows.slice(3).map(({ cells }) => cells[0])
  expect(long).toEqual(
    Array.from({ length: 60 }, (_, at) => `Observação ${at + 4} `.repeat(12) + ((at + 4) % 3 ? '' : '日')),
  )
})

test.each([
  ['the old Windows alphabet', Buffer.from('Nome;Preço\r\nPão;"1,50"\r\n\r\n"a;""b""\nc";=1+1', 'latin1')],
  ['UTF-8 with its mark', '\ufeffNome;Preço\nPão;1,50\n\n"a;""b""\nc";=1+1\n'],
  ['a named separator', 'sep=|\nNome|Preço\nPão|1,50\n\n"a;""b""\nc"|=1+1'],
  ['two bytes a sign', Buffer.from('\ufeffNome\tPreço\nPão\t="1,50"\n\n"a;""b""\nc"\t=1+1', 'utf16le')],
])('reads a text in %s', async (_, content) => {
  expect((await read(file('lista.csv', content))).rows).toEqual([
    { row: 1, cells: ['Nome', 'Preço'] },
    { row: 2, cells: ['Pão', '1,50'] },
    { row: 4, cells: ['a;"b"\nc', '=1+1'], failed: new Map([[1, '=1+1']]) },
  ])
})

test('a million empty rows cost nothing', async () => {
  const path = file(
    'vazia.xlsx',
    workbook(`${'<x:row><x:c s="1"/></x:row>'.repeat(1_048_575)}<x:row><x:c><x:v>7</x:v></x:c></x:row>`),
  )
  expect((await read(path)).rows).toEqual([{ row: 1_048_576, cells: [7] }])
})

/** An old document whose table of contents goes on in itself for ever. */
function circle(): Buffer {
  const file = Buffer.alloc(1024)
  file.write('d0cf11e0a1b11ae1', 'hex')
  file.writeUInt16LE(9, 30)
  file.writeUInt32LE(0xffffffff, 72)
  return file
}

const broken = /danificado ou é de outro formato.*salve como XLSX/
test.each([
  ['that is not there', 'sumiu.xlsx', null, 'A planilha selecionada não foi encontrada.'],
  ['of another kind', 'foto.png', 'x', 'Use XLSX, XLS, CSV ou TSV.'],
  ['that only claims to be packed', 'a.xlsx', 'PK\u0003\u0004 nada disso', broken],
  ['that was cut off', 'b.xlsx', workbook('<x:row/>').subarray(0, 300), broken],
  ['that is an old one cut off', 'c.xls', Buffer.from('d0cf11e0a1b11ae1', 'hex'), broken],
  ['that leads in a circle', 'circle.xls', circle(), broken],
  ['that unpacks to one endless tag', 'endless.xlsx', workbook(`<x:row r="${'>'.repeat(2e6)}`), broken],
  ['that is a page', 'd.xls', '<html><table></table></html>', broken],
  ['that is another document', 'e.xlsx', packed({ 'word/document.xml': '<w/>' }), broken],
  ['that is a program', 'f.csv', Buffer.from([77, 90, 0, 0, 1]), broken],
])('says what is wrong with a file %s', async (_, name, content, message) => {
  const path = content === null ? join(folder, name) : file(name, content)
  await expect(safeProductImportFile(path).then(read)).rejects.toThrow(message)
})

test.each([
  ['R$ 2.345,67', 2345.67],
  ['2,345.67', 2345.67],
  ['R$1,250', 1.25],
  ['1.250', 1.25],
  ['2.500.000', 0],
  ['1,2,3', 0],
  ['R$ -10,00', -10],
  ['3 kg', 3],
  ['7,', 7],
  ['abc', 0],
  [null, 0],
  [2.5, 2.5],
  [Number.NaN, 0],
])('reads %j as the number %d', (text, number) => expect(parseImportNumber(text)).toBe(number))

test('finds the titles of a customer list below its heading', async () => {
  const list = 'Relatório;;\n\nEmitido em 01/02/2026;;\nNome;CPF/CNPJ;Telefone\nAna;012;119\nRui;;'
  expect(await spreadsheetObjectRows(file('clientes.csv', list))).toEqual([
    { nome: 'Ana', 'cpf cnpj': '012', telefone: '119' },
    { nome: 'Rui', 'cpf cnpj': '', telefone: '' },
  ])
})
