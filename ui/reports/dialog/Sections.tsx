/*
 * Draws one section of a report result as a folded block, with its title and row count in the
 * summary. It keeps no state and offers no sorting or pages: the columns come with the section,
 * and each value goes through formatReportValue.
 */
import { ChevronDown } from 'lucide-react'
import type { Fields } from '../../../common/fields'
import type { ReportSection } from '../../../common/reports/result'
import { Icon } from '../../shell/kit/buttons/Icon'
import { type Column, Table } from '../../shell/kit/lists/Table'
import { formatReportValue } from '../run/values'

/**
 * The notice below spells this number out in its text, so the two have to change together.
 */
const mostRows = 100
const figures: readonly unknown[] = ['money', 'number', 'percent']

/** A part of a report with columns of its own, folded until somebody wants to see it. */
export function Sections({ of: { title, description, columns, rows } }: { of: ReportSection }) {
  // The summary counts all rows, the table gets this slice: of 250 rows it says 250 and draws 100.
  // Exactly 100 rows bring no notice.
  const shown = rows.slice(0, mostRows)
  return (
    <details className="report-section">
      <summary>
        <b>
          {title} • {rows.length} registro(s)
        </b>
        <Icon of={ChevronDown} />
      </summary>
      {description && <p className="caption quiet">{description}</p>}
      {rows.length > mostRows && (
        <p className="caption quiet">
          Prévia dos primeiros 100 registros. PDF, planilha e impressão incluem o histórico completo deste período.
        </p>
      )}
      {rows.length === 0 ? (
        <p className="quiet">Nenhum registro no período.</p>
      ) : (
        <div className="rows">
          <Table
            columns={columns.map(
              ({ key, label, type }): Column<Fields> => ({
                key,
                label,
                number: figures.includes(type),
                cell: row => formatReportValue(row[key], type),
              }),
            )}
            rows={shown}
            rowKey={row => shown.indexOf(row)}
          />
        </div>
      )}
    </details>
  )
}
