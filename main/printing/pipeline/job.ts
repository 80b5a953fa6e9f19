import type { Window } from '../../../desktop/types'
import type { FiscalSettings } from '../../fiscal/settings'
import { appendRuntimeLog } from '../../frame/runtime-log'
import type { RasterResult } from '../capture/rasterize'
import type { PrintOptions, PrintTarget, ThermalLayout } from '../types'

/** One document on its way to paper: its page, where it goes, and what every way needs to know. */
export type PrintJob = {
  window: Window
  /** As it was laid out, cleaned of everything that could run. */
  html: string
  options: PrintOptions
  settings: FiscalSettings
  layout: ThermalLayout
  /** The paper that the caller named; nothing for the printer's usual one. */
  paperWidthMm: 58 | 80 | null
  copies: number
  target: PrintTarget
  /** The printer by name; empty for the system's default one. */
  destination: string
  columns: number
  feedLines: number
  /** Of rolls, once it is known. */
  pageHeightMm: number | null
  startedAt: number
  /** Steps that failed and were done without. */
  skipped: string[]
  /** Why the way before this one was left. */
  lastFailure: string
}

export const paperOf = ({ paperWidthMm, layout }: PrintJob): number => paperWidthMm ?? layout.paperWidth

/** A step that makes paper nicer never costs the paper itself. */
export async function optionalStep(job: PrintJob, name: string, step: () => Promise<unknown>): Promise<void> {
  try {
    await step()
  } catch (error) {
    const message = (error instanceof Error && error.message) || 'falha não informada'
    job.skipped.push(`${name}: ${message}`)
    appendRuntimeLog(`Ajuste opcional de impressão ignorado (${name}): ${message}`)
  }
}

/** Of a captured page, what its caller may know: neither the picture nor the page made of it. */
export function rasterInfo(captured: RasterResult | null) {
  if (!captured) return { rasterized: false, fallbackToHtml: true }
  const { image: _, createDeferredHtml: __, ...info } = captured
  return info
}
