import { pause } from '../../pos/payments/paying'
import { setPrintChoice } from '../../pos/print-choices'
import { pos } from '../../pos/state'
import { setWindows, windows } from '../../pos/windows'
import { rendererApi } from '../../shell/client'

export function receiptPrintMode(): 'always' | 'ask' | 'never' {
  const { receiptPrintMode: mode, autoPrintReceipt } = pos().display
  return ['always', 'ask', 'never'].includes(mode) ? mode : autoPrintReceipt ? 'always' : 'ask'
}

/** Whether the printer's own setting is to print after a sale; the answer that it suggests has the focus. */
let suggested = true

export async function loadPrintSuggestion(): Promise<void> {
  if (receiptPrintMode() !== 'ask') return
  try {
    const { settings } = await rendererApi.invoke('printer:status')
    suggested = settings?.printAfterSale !== false
  } catch {}
}

export const printSuggested = (): boolean => suggested

/** Null when the operator closed the question: then nothing is stored. */
export async function askReceiptPrintChoice(tabId = pos().activeTabId): Promise<boolean | null> {
  const print = await askToPrint('receipt')
  if (print !== null) setPrintChoice(tabId, print)
  return print
}

/** The same for one of a table's guests: what is printed is the table's account, and its last sale asks for itself. */
export const askAccountPrintChoice = (): Promise<boolean | null> => askToPrint('account')

async function askToPrint(paper: 'receipt' | 'account'): Promise<boolean | null> {
  const mode = receiptPrintMode()
  if (mode !== 'ask') return mode === 'always'
  windows().receiptQuestion?.answer(null)
  return new Promise(resolve => {
    const goOn = pause()
    const answer = (print: boolean | null) => {
      goOn()
      setWindows({ receiptQuestion: null })
      resolve(print)
    }
    setWindows({ receiptQuestion: { paper, recommended: suggested, answer } })
  })
}
