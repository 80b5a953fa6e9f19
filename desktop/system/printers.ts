import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { decodeWindowsPrintOutput as text } from '../../common/printing/windows-output'
import { sharedRun } from '../../common/shared-run'
import type { Machine, PdfOptions, PrintOptions, Window } from '../types'
import type { TrialPrinters } from './trial-printers'
import { POWERSHELL, type WindowsHost } from './windows-host'
import script from './windows-print.ps1?raw'
import listing from './windows-printers.ps1?raw'
import { powershell } from './windows-programs'

type Printer = Awaited<ReturnType<Window['printers']>>[number]
type Paper = { width: number; height: number; margin: number }

const NO_PRINTER = 'Nenhuma impressora encontrada.'
const UNREADABLE = 'O Windows não devolveu uma lista de impressoras válida.'
const A4: Paper = { width: 8.27, height: 11.69, margin: 0 }
const MICROMETRES = 25_400

/** Windows on a slow computer needs this long to start what it is asked with. */
const LIST_LIMIT_MS = 12_000

/** The printers of the system. A page goes to them as a PDF file, so every printer gets what a preview would show. */
export class Printers {
  readonly #listing = sharedRun<Printer[]>()

  constructor(
    private readonly machine: Machine,
    private readonly windows: Pick<WindowsHost, 'ask'> | null,
    /** For a development start on a computer that has none. */
    private readonly trial: TrialPrinters | null = null,
  ) {}

  /** Whoever asks while the system is being asked shares its answer. */
  list(): Promise<Printer[]> {
    return this.#listing.join(async () => {
      const found = await (this.windows ? this.#fromWindows() : this.#fromPrintService())
      return found.length ? found : (this.trial?.list() ?? [])
    })
  }

  async #fromWindows(): Promise<Printer[]> {
    const { code, output, errors } = await this.machine.run(powershell(), [...POWERSHELL, '-Command', listing], {
      limitMs: LIST_LIMIT_MS,
    })
    const said = text(output)
    if (code !== 0) throw new Error(text(errors) || said || UNREADABLE)
    return printersIn(said)
  }

  async #fromPrintService(): Promise<Printer[]> {
    try {
      const names = text((await this.machine.run('lpstat', ['-e'], { limitMs: 4000 })).output)
      const usual = text((await this.machine.run('lpstat', ['-d'], { limitMs: 4000 })).output).split(': ')[1]
      return names
        .split('\n')
        .filter(Boolean)
        .map(name => ({ name, displayName: name, description: '', status: 0, isDefault: name === usual }))
    } catch {
      return [] // a computer without a print system has no printers
    }
  }

  async print(options: PrintOptions, draw: (page: PdfOptions) => Promise<Uint8Array>): Promise<void> {
    if (this.trial?.has(options.printer)) return await this.trial.print(options.printer!, options, draw)
    const paper = await this.#paper(options)
    const { page, landscape = false, copies = 1 } = options
    const pdf = await draw({
      page: paper,
      landscape,
      margin: options.margins === 'none' ? 0 : paper.margin,
      preferPageSize: !page,
    })
    const folder = mkdtempSync(join(tmpdir(), 'quorvo-print-'))
    const file = join(folder, 'document.pdf')
    try {
      writeFileSync(file, pdf, { mode: 0o600 })
      const { code, errors } = this.windows
        ? await this.#onWindows(folder, file, options, paper)
        : await this.machine.run('lp', [
            ...(options.printer ? ['-d', options.printer] : []),
            '-n',
            String(copies),
            ...ownPaper(page),
            '--',
            file,
          ])
      if (code !== 0) throw new Error(text(errors) || 'A impressora recusou o documento.')
    } finally {
      rmSync(folder, { recursive: true, force: true })
    }
  }

  /** The sheet in inches. Fails before anything is drawn when nobody could print it. */
  async #paper({ printer, page }: PrintOptions): Promise<Paper> {
    const own = this.windows
      ? await this.windows.ask<Paper | null>('paper', { printer })
      : (await this.list()).some(({ name }) => !this.trial?.has(name) && (!printer || name === printer)) && A4
    if (!own) throw new Error(NO_PRINTER)
    if (!page) return own
    if (page === 'A4') return { ...A4, margin: own.margin }
    return { width: page.width / MICROMETRES, height: page.height / MICROMETRES, margin: own.margin }
  }

  #onWindows(
    folder: string,
    file: string,
    { silent, printer = '', copies = 1, landscape, page }: PrintOptions,
    paper: Paper,
  ) {
    const program = join(folder, 'print.ps1')
    writeFileSync(program, `\uFEFF${script}`)
    return this.machine.run(powershell(), [...POWERSHELL, '-Sta', '-File', program], {
      env: {
        QUORVO_FILE: file,
        QUORVO_PRINTER: printer,
        QUORVO_COPIES: String(copies),
        QUORVO_LANDSCAPE: landscape ? '1' : '0',
        QUORVO_SILENT: silent ? '1' : '0',
        QUORVO_WIDTH: page ? String(paper.width) : '',
        QUORVO_HEIGHT: page ? String(paper.height) : '',
      },
    })
  }
}

/** Otherwise the print service makes a document fit the printer's usual sheet: a label would fill a page. */
function ownPaper(page: PrintOptions['page']): string[] {
  if (!page || page === 'A4') return []
  const [width, height] = [page.width / 1000, page.height / 1000]
  // A printer of sheets knows them by name, and no custom ones.
  const media = width === 210 && height === 297 ? 'A4' : `Custom.${width}x${height}mm`
  return ['-o', `media=${media}`, '-o', 'print-scaling=none']
}

/** PowerShell may say something of its own before and after the record, and of one printer it makes no list. */
function printersIn(said: string): Printer[] {
  let found: { printers?: Partial<Printer> | Partial<Printer>[] }
  try {
    found = JSON.parse(said.slice(said.indexOf('{'), said.lastIndexOf('}') + 1))
  } catch {
    throw new Error(UNREADABLE)
  }
  return [found.printers ?? []]
    .flat()
    .filter(({ name }) => name)
    .map(({ name = '', description = '', status = 0, isDefault = false }) => ({
      name,
      displayName: name,
      description,
      status,
      isDefault,
    }))
}
