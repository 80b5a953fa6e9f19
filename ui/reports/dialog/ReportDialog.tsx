/*
 * Puts an open report together in one window: filters and results on the left, indicators and
 * exports at the side, printing as the main step. The report's data comes from the store, which
 * the inner parts read as well, so little is passed down. Only the choice between results and
 * filters is local. Printing and the other exports all go through `exportReport`, told apart by
 * their channel, and are blocked together.
 */
import { FileText, MessageCircle, Share2, Sheet } from 'lucide-react'
import { useRef, useState } from 'react'
import { isProductReport } from '../../../common/reports/types'
import { Keys } from '../../shell/kit/buttons/Keys'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { Segmented } from '../../shell/kit/choices/Segmented'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { type ExportChannel, exportReport } from '../export/export-report'
import { closeReport } from '../frame/open-report'
import { ReportSelectionPanel } from '../products/SelectionPanel'
import { type OpenReport, type ProductSelection, useReports } from '../store'
import { Answer } from './Answer'
import { Indicators } from './Indicators'
import { ResultTable } from './ResultTable'

/** An open report: a question whose words can be changed, its answer, and what that is made of. */
export function ReportDialog({ open }: { open: OpenReport }) {
  const result = useReports(state => state.result)
  const busy = useReports(state => state.running || state.refreshing)
  const error = useReports(state => state.error)
  const exporting = useReports(state => state.exporting)
  // The view not chosen is only hidden, not removed, so whatever its components hold survives
  // switching back and forth.
  const [view, show] = useState<'results' | 'filters'>('results')
  const work = useRef<HTMLDivElement>(null)
  const next = useRef<HTMLButtonElement>(null)
  // Only product reports can be narrowed by a selection. For the others there is no switch, and
  // the results are shown whatever `view` says.
  const selects = isProductReport(open.type)
  const narrowed = useReports(state => filtersIn(state.selection))
  // Nothing may leave the dialog while data is loading, after an error, or during another export.
  // An old result that is still on the screen after a failed refresh therefore can't be printed.
  const off = busy || !result || !!error || !!exporting

  return (
    <Modal
      title={open.title}
      extraWide
      className="side report-dialog"
      onClose={closeReport}
      onKeyDown={event => {
        // False unless Ctrl is held, and also while a key is held down, so that one long press
        // doesn't print repeatedly. Lower case makes Ctrl+F work with Caps Lock on.
        const key = event.ctrlKey && !event.repeat && event.key.toLowerCase()
        const fields = work.current?.querySelectorAll('input') ?? []
        // Ctrl+Enter aims at the print button, Ctrl+F at the first input that can be seen. Inputs
        // in the hidden view are passed over, as they couldn't take the focus.
        const target =
          key === 'enter' ? next.current : key === 'f' && [...fields].find(field => field.checkVisibility())
        // Without a target the key keeps its usual effect, since the default is prevented only
        // below.
        if (!target) return
        event.preventDefault()
        // Clicking the button, instead of calling the export directly, keeps the shortcut under
        // the same rule: a disabled button ignores `click()`.
        key === 'enter' ? target.click() : target.focus()
      }}
    >
      <div className="split office">
        <div ref={work} className="work">
          {selects && (
            <Segmented
              label="Visualização do relatório"
              value={view}
              onChange={show}
              choices={[
                { value: 'results', label: 'Resultados' },
                {
                  value: 'filters',
                  label: <>Filtros e seleção {narrowed > 0 && <small>{narrowed}</small>}</>,
                },
              ]}
            />
          )}
          {selects && (
            <div hidden={view === 'results'}>
              <ReportSelectionPanel />
            </div>
          )}
          <div className="report-results" hidden={view === 'filters' && selects}>
            <Answer open={open} />
            {result && <ResultTable type={open.type} result={result} />}
          </div>
        </div>
        <section className="aside" aria-label="Resumo e indicadores">
          <Indicators type={open.type} result={result} />
          <Keys
            label="Levar este relatório"
            keys={exportKeys.map(({ busyLabel, ...key }) => ({
              ...key,
              label: exporting === key.id ? busyLabel : key.label,
              disabled: off,
            }))}
            onPress={channel => exportReport(channel as ExportChannel)}
          />
        </section>
        <NextStep
          ref={next}
          shortcut="Ctrl+Enter"
          disabled={off}
          // Not only the page on the screen. A list that was cut says so itself.
          hint={
            result &&
            !result.selectedFilters?.some(({ label }) => label === 'Lista reduzida') &&
            'Todos os registros dos filtros selecionados.'
          }
          busy={exporting === 'reports:print-generic' && 'Imprimindo…'}
          onClick={() => exportReport('reports:print-generic')}
        >
          Imprimir relatório
        </NextStep>
      </div>
    </Modal>
  )
}

/** How many of them leave goods out: whoever reads the answer has to know. */
function filtersIn(selection: ProductSelection): number {
  // The names taken out here don't count towards the number on the switch; whatever else the
  // selection holds does.
  const { groupBy, sortBy, stockStatus, unit, page, pageSize, hourTo, ...narrowing } = selection
  // Counts the filters in use, not the entries in them: a list of three and one filled text give
  // 2, while empty lists and empty texts give nothing.
  return Object.values(narrowing).filter(({ length }) => length > 0).length
}

/**
 * Each id is also the channel handed to `exportReport`, and is compared with the running export,
 * so that only the pressed key shows its busy label. These ids must therefore match the export
 * channels exactly.
 */
const exportKeys = [
  { id: 'reports:export-pdf', label: 'PDF', busyLabel: 'Gerando...', icon: FileText },
  { id: 'reports:export-xlsx', label: 'Excel', busyLabel: 'Gerando…', icon: Sheet },
  { id: 'reports:share-whatsapp', label: 'WhatsApp', busyLabel: 'Preparando...', icon: MessageCircle },
  { id: 'reports:share-file', label: 'Compartilhar', busyLabel: 'Preparando...', icon: Share2 },
]
