import type { Fields } from '../../../common/fields'
import type { ReportExportPayload, ReportRows } from '../../../common/reports/result'

/** Up to here they are read in no time. */
const fewRows = 500

/** The main process only hands many rows on, so they travel as text: reading a year of them would keep the till waiting. */
export async function packReport(report: ReportExportPayload): Promise<ReportExportPayload> {
  const sections = (report.sections ?? []).map(async section => ({ ...section, rows: await pack(section.rows) }))
  return { ...report, rows: await pack(report.rows ?? []), sections: await Promise.all(sections) }
}

async function pack(rows: ReportRows): Promise<ReportRows> {
  return typeof rows === 'string' || rows.length <= fewRows ? rows : zipped(rows)
}

async function zipped(rows: readonly Fields[]): Promise<string> {
  const stream = new Blob([JSON.stringify(rows)]).stream().pipeThrough(new CompressionStream('gzip'))
  const bytes = new Uint8Array(await new Response(stream).arrayBuffer())
  let text = ''
  // A function takes only so many arguments.
  for (let at = 0; at < bytes.length; at += 8192) text += String.fromCharCode(...bytes.subarray(at, at + 8192))
  return btoa(text)
}
