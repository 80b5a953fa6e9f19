/*
 * Asks for the whole overview anew, makes the executive report of it and hands that to the pressed
 * channel. The exporting field of the store is both the lock and the sign of progress; success and
 * failure end in a notice, a cancelled export in silence.
 */
import { rendererApi } from '../../../shell/client'
import { errorMessage } from '../../../shell/error-message'
import { notify } from '../../../shell/kit/notices/notify'
import { chosenFilters } from '../../export/chosen-filters'
import { reports, setReports } from '../../store'
import { askWholeOverview } from '../general/ask-general-report'
import { executiveReport } from './payload'

export type ExecutiveChannel = 'reports:export-pdf' | 'reports:share-whatsapp'

/** What the shop's figures are now, with every movement of money, as a document. */
export async function exportExecutiveReport(channel: ExecutiveChannel, sections: string[] | undefined): Promise<void> {
  // Nothing is awaited between this check and the next line, so a second press always finds the
  // lock set.
  if (reports().exporting || !reports().overview) return
  setReports({ exporting: channel })
  try {
    const made = executiveReport(await askWholeOverview(), sections, reports().timezone)
    const filters = chosenFilters('general_complete', reports(), { products: [], suppliers: [] })
    const report = { ...made, selectedFilters: [...filters, ...(made.selectedFilters ?? [])] }
    const answer: { canceled?: boolean; fileName?: string; instruction?: string } = await rendererApi.invoke(
      channel,
      report,
    )
    if (answer.canceled) return
    notify(
      channel === 'reports:share-whatsapp'
        ? answer.instruction || 'PDF completo preparado e WhatsApp aberto.'
        : ['PDF executivo salvo', answer.fileName].filter(Boolean).join(': '),
      'info',
    )
  } catch (failure) {
    notify(errorMessage(failure), 'error')
  } finally {
    // Runs after the early return for a cancelled export as well; a value left behind would keep
    // the keys disabled.
    setReports({ exporting: '' })
  }
}
