import type { Window } from '../../../desktop/types'
import type { Db } from '../../database/connection'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import type { RasterResult } from '../capture/rasterize'
import type { PaperSettings } from '../settings'
import type { PrintOptions, PrintTarget, ThermalLayout } from '../types'

/** A document in the window that nobody sees. */
export type PrintPage = {
  window: Window
  /** As it was laid out, cleaned of everything that could run. */
  html: string
  settings: PaperSettings
  layout: ThermalLayout
  /** Steps that failed and were done without. */
  skipped: string[]
}

/** One document on its way to paper: its page, where it goes, and what every way needs to know. */
export type PrintJob = PrintPage & {
  /** The company's: another one may be open before the paper is out. */
  db: Db
  options: PrintOptions
  /** Straight to the driver, with the shortest waits. */
  fast: boolean
  /** The paper that the caller named; nothing for the printer's usual one. */
  paperWidthMm: 58 | 80 | null
  copies: number
  /** The printer that somebody chose; empty for the system's default one. */
  chosenPrinter: string
  /** What the system's default one was called when it was last seen. */
  lastDefault: string
  target: PrintTarget
  /** The printer by name, as far as it is known. */
  destination: string
  columns: number
  feedLines: number
  /** Of rolls, once it is known. */
  pageHeightMm: number | null
  startedAt: number
  /** Why the way before this one was left. */
  lastFailure: string
}

export const paperOf = ({ paperWidthMm, layout }: PrintJob): number => paperWidthMm ?? layout.paperWidth

/** A step that makes paper nicer never costs the paper itself. */
export async function optionalStep(
  { skipped }: PrintPage,
  name: string,
  step: () => Promise<unknown>,
  goesOn = `Ajuste opcional de impressão ignorado (${name})`,
): Promise<void> {
  try {
    await step()
  } catch (error) {
    const message = messageOf(error) || 'falha não informada'
    skipped.push(`${name}: ${message}`)
    appendRuntimeLog(`${goesOn}: ${message}`)
  }
}

/** Of a captured page, what its caller may know: not the picture. */
export function rasterInfo(captured: RasterResult | null) {
  if (!captured) return { rasterized: false, fallbackToHtml: true }
  const { image: _, ...info } = captured
  return info
}
