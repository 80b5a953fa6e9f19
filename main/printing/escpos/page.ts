import { setTimeout as pause } from 'node:timers/promises'
import type { Window } from '../../../desktop/types'
import { classes } from '../receipt/markup'
import type { EscPosRow } from '../types'
import { columnsOf } from './ascii'
import script from './read-page.js?raw'
import { defaultStructuredEscPosRows, structuredEscPosPlainText } from './rows'

/* What the page in a print window says, and how it is made ready for drivers that read text. */

const call = <Result>(window: Window, call: string): Promise<Result> =>
  window.run<Result>(`(() => {\n${script}\nreturn ${call}\n})()`)

/** Empty for a page that is laid out in a way of its own. */
export const extractStructuredEscPosRows = (window: Window): Promise<EscPosRow[]> =>
  call(window, `readRows(${JSON.stringify(classes)})`)

export const hardenThermalValueRows = (window: Window): Promise<void> =>
  call(window, `hardenRows(${JSON.stringify(classes.textSeparator)})`)

export const visibleText = (window: Window): Promise<string> =>
  window.run<string>("document.body ? document.body.innerText : ''").catch(() => '')

/** Replaces the loaded page by its text, for drivers that print nothing else. */
export async function normalizeDocumentForTextOnlyDriver(window: Window, columns = 48): Promise<void> {
  const width = columnsOf(columns)
  const rows = await extractStructuredEscPosRows(window).catch(() => [])
  const shown = rows.length ? rows : defaultStructuredEscPosRows(await visibleText(window))
  const text = structuredEscPosPlainText(shown, { columns: width })
  await call(window, `showTextOnly(${JSON.stringify(text)}, ${width})`)
  await pause(80)
}
