import { existsSync } from 'node:fs'
import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { PdfOptions, PrintOptions } from '../types'

/** A roll, in inches, cut where most tickets end. */
const roll = { width: 80 / 25.4, height: 200 / 25.4 }
export const trialPrinterNames = ['Cozinha (teste)', 'Bar (teste)'] as const

/**
 * What a restaurant's kitchen is tried with on a computer without printers: each writes its tickets into a folder of its
 * own, and is off as long as a file named "desligada" lies there.
 */
export class TrialPrinters {
  #printed = 0

  constructor(private readonly documents: () => string) {}

  /** By their driver they count as programs: receipts that name no printer don't go to the kitchen. */
  list() {
    return trialPrinterNames.map(name => ({
      ...{ name, displayName: name, description: 'Document Writer', isDefault: false },
      status: this.#isOff(name) ? 1 : 0,
    }))
  }

  has(name = ''): boolean {
    return trialPrinterNames.some(known => known === name)
  }

  async print(name: string, { page }: PrintOptions, draw: (page: PdfOptions) => Promise<Uint8Array>) {
    if (this.#isOff(name)) throw new Error(`A impressora “${name}” está desligada.`)
    const own = page && page !== 'A4' && { width: page.width / 25_400, height: page.height / 25_400 }
    const pdf = await draw({ page: own || (page ?? roll), margin: 0 })
    await mkdir(this.#folder(name), { recursive: true })
    const time = new Date().toISOString().slice(0, 19).replaceAll(':', '.')
    await writeFile(join(this.#folder(name), `${time} ${process.pid}-${++this.#printed}.pdf`), pdf, { flag: 'wx' })
  }

  #folder(name: string): string {
    return join(this.documents(), 'QuorvoOnline', 'Impressoras', name)
  }

  #isOff(name: string): boolean {
    return existsSync(join(this.#folder(name), 'desligada'))
  }
}
