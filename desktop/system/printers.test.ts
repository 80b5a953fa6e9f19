/*
 * Checks which paper options reach lp for a label, a label sheet and an A4 report, with the
 * in-memory machine recording the calls.
 */
import { expect, test } from 'vitest'
import { MemoryMachine } from '../memory/machine'
import type { PrintOptions } from '../types'
import { Printers } from './printers'

test.each<[string, PrintOptions['page'], string[]]>([
  ['a label', { width: 50_000, height: 30_500 }, ['-o', 'media=Custom.50x30.5mm', '-o', 'print-scaling=none']],
  ['a sheet of labels', { width: 210_000, height: 297_000 }, ['-o', 'media=A4', '-o', 'print-scaling=none']],
  ['a report', 'A4', []],
])('%s keeps its own size on paper', async (_, page, told) => {
  const machine = new MemoryMachine()
  machine.answer = ({ args }) => ({ output: args[0] === '-e' ? 'Etiquetas\n' : '' })
  const options = { silent: true, printer: 'Etiquetas', margins: 'none', page } as const
  await new Printers(machine, null).print(options, async () => Buffer.from('%PDF'))
  // The last call is lp itself; the slice drops '-d' with the printer in front and '--' with the
  // file behind.
  expect(machine.calls.at(-1)?.args.slice(2, -2)).toEqual(['-n', '1', ...told])
})
