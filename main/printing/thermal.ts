import { getSetting } from '../frame/settings'

export type ThermalPrintOptions = { silent?: boolean; copies?: number; printerName?: string; paperWidthMm?: 58 | 80 }
export type PrintResult = { ok: boolean; printerName: string }

/** Prints a document on the receipt printer. `ok` only when the driver took it. */
export async function printConfiguredThermalDocument(
  _html: string,
  options: ThermalPrintOptions = {},
): Promise<PrintResult> {
  if (!(options.printerName || getSetting('printer_name')))
    throw new Error('Nenhuma impressora configurada. Escolha a impressora do caixa em Equipamentos.')
  // TODO(printing): the way to the printer.
  throw new Error('A impressão ainda não está disponível neste computador.')
}
