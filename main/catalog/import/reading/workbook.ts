import { readFile, stat } from 'node:fs/promises'
import { extname, resolve } from 'node:path'
import { failureCode, messageOf } from '../../../frame/failure'
import { appendRuntimeLog } from '../../../frame/runtime-log'
import { refusal, type Workbook } from './cells'
import { openDelimited } from './delimited'
import { openXls } from './xls'
import { openXlsx } from './xlsx'

const largestFile = 100 * 1024 * 1024

/** The chosen file's full path, or the reason why it cannot be a spreadsheet to import. */
export async function safeProductImportFile(path: unknown): Promise<string> {
  const file = resolve(String(path ?? ''))
  const found = await stat(file).catch(() => null)
  if (!found?.isFile()) throw new Error('A planilha selecionada não foi encontrada.')
  if (!['.xlsx', '.xls', '.csv', '.tsv'].includes(extname(file).toLowerCase()))
    throw new Error('Use XLSX, XLS, CSV ou TSV.')
  if (found.size > largestFile) throw new Error('A planilha ultrapassa o limite seguro de 100 MB.')
  return file
}

const unreadable =
  'Não foi possível ler esta planilha: o arquivo está danificado ou é de outro formato. Abra-o no programa de planilhas e salve como XLSX.'

/** Opens a spreadsheet by what it is. Many programs give the wrong ending to what they export. */
export async function openWorkbook(file: string): Promise<Workbook> {
  const bytes = await readFile(file).catch(error => {
    if (['EBUSY', 'EACCES', 'EPERM'].includes(failureCode(error)))
      throw new Error(
        'A planilha está aberta em outro programa ou sem permissão de leitura. Feche-a e tente novamente.',
      )
    throw error
  })
  const workbook = await readable(() => {
    if (bytes.subarray(0, 2).toString('latin1') === 'PK') return openXlsx(bytes)
    if (bytes.subarray(0, 4).toString('hex') === 'd0cf11e0') return openXls(bytes)
    const start = bytes.subarray(0, 2048)
    const wide = /^(fffe|feff)/.test(start.toString('hex'))
    // A page from the internet or another program's document under a spreadsheet's name.
    if (/^\ufeff?\s*</.test(start.toString()) || (start.includes(0) && !wide)) throw refusal(unreadable)
    return openDelimited(bytes, extname(file).toLowerCase() === '.tsv')
  })
  if (!workbook.sheetNames.length) throw new Error('A planilha não possui abas legíveis.')
  return {
    ...workbook,
    rows: (sheetName, numbers) => readable(() => workbook.rows(sheetName, numbers)),
  }
}

/** A damaged file breaks its reader anywhere; nobody at a counter can use what the reader says about it. */
async function readable<Result>(read: () => Result | Promise<Result>): Promise<Result> {
  try {
    return await read()
  } catch (error) {
    if (failureCode(error) === 'SPREADSHEET_REFUSED') throw error
    appendRuntimeLog(`Planilha ilegível: ${messageOf(error)}`)
    throw new Error(unreadable)
  }
}
