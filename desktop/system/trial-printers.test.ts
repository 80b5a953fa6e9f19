/*
 * Runs the trial printers through Printers as the print service path uses them, with real files in
 * a temporary folder. The steps build on each other: the printer is switched off by a file,
 * switched on again, prints twice, and then draws a label.
 */
import { mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { MemoryMachine } from '../memory/machine'
import { Printers } from './printers'
import { TrialPrinters } from './trial-printers'

test('a computer without printers has two to try a kitchen with, which can be off', async () => {
  const documents = mkdtempSync(join(tmpdir(), 'printers-'))
  try {
    const machine = new MemoryMachine()
    // No names from lpstat means no printers found, which is what brings in the trial ones.
    machine.answer = () => ({ output: '' })
    const printers = new Printers(machine, null, new TrialPrinters(() => documents))
    const names = (await printers.list()).map(({ name }) => name)
    expect(names).toEqual(['Cozinha (teste)', 'Bar (teste)'])
    const print = (printer?: string) =>
      printers.print({ silent: true, printer, margins: 'none' }, async () => Buffer.from('%PDF'))
    const folder = join(documents, 'QuorvoOnline', 'Impressoras', names[0]!)
    mkdirSync(folder, { recursive: true })
    writeFileSync(join(folder, 'desligada'), '')
    await expect(print(names[0])).rejects.toThrow('A impressora “Cozinha (teste)” está desligada.')
    rmSync(join(folder, 'desligada'))
    await print(names[0])
    await print(names[0])
    // Both tickets may fall in the same second; the counter in the file name keeps them apart.
    expect(readdirSync(folder)).toHaveLength(2)
    const drawn: unknown[] = []
    // In micrometres: 50,800 / 25,400 = 2 inches wide and 25,400 / 25,400 = 1 inch high.
    const label = { width: 50_800, height: 25_400 }
    await printers.print({ silent: true, printer: names[0], margins: 'none', page: label }, async ({ page }) => {
      drawn.push(page)
      return Buffer.from('%PDF')
    })
    expect(drawn).toEqual([{ width: 2, height: 1 }])
    // A receipt for no printer in particular does not end in the kitchen.
    await expect(print()).rejects.toThrow('Nenhuma impressora encontrada.')
  } finally {
    rmSync(documents, { recursive: true, force: true })
  }
})
