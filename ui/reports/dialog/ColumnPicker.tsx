/*
 * Lets the user choose the visible columns of a report in a popup panel. The choice and the
 * panel's open state both live in the store's view, so each tick is written there at once and
 * comes back through `columns`. The two buttons replace the whole choice, whereas a tick changes a
 * single key.
 */
import type { ReportResult } from '../../../common/reports/result'
import { Button } from '../../shell/kit/buttons/Button'
import { Check } from '../../shell/kit/choices/Check'
import { PopupPanel } from '../../shell/kit/choices/PopupPanel'
import { Head } from '../../shell/kit/figures/Head'
import { setView, useReports } from '../store'
import { dataColumns, essentialColumns } from './essential-columns'

/** Which columns are shown, on the screen and on paper. One always stays. */
export function ColumnPicker({ type, result }: { type: string; result: ReportResult }) {
  const { columns, columnsOpen } = useReports(state => state.view)
  const toggle = (key: string, on: boolean) => {
    // A newly ticked key goes to the end of the list, whatever its place in the report: ticking b
    // with a and c chosen gives a, c, b.
    const next = on ? [...columns, key] : columns.filter(other => other !== key)
    // An empty choice isn't stored. The last box therefore stays ticked, as it is drawn from
    // `columns`.
    if (next.length) setView({ columns: next })
  }
  return (
    <PopupPanel
      label={`Colunas ${columns.length}`}
      name="Colunas"
      className="column-panel"
      open={columnsOpen}
      onOpen={columnsOpen => setView({ columnsOpen })}
    >
      <Head title="Escolha o que deseja visualizar" below="A seleção também será usada no PDF e na impressão." />
      <div className="tools">
        <Button onClick={() => setView({ columns: dataColumns(result).map(({ key }) => key) })}>Todas</Button>
        <Button onClick={() => setView({ columns: essentialColumns(type, result) })}>Essenciais</Button>
      </div>
      <div className="column-names">
        {dataColumns(result).map(({ key, label }) => (
          <Check key={key} checked={columns.includes(key)} onChange={on => toggle(key, on)}>
            {label}
          </Check>
        ))}
      </div>
    </PopupPanel>
  )
}
