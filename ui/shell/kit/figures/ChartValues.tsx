import { ChevronDown } from 'lucide-react'
import type { Fields } from '../../../../common/fields'
import { Button } from '../buttons/Button'
import { Icon } from '../buttons/Icon'
import { chartMoney, type Series } from './axis-scale'

const pageSize = 50

/** Every amount of a chart, to be read and compared. */
export function ChartValues<Row extends Fields>({
  rows,
  series,
  period,
  page,
  onPage,
}: {
  rows: readonly Row[]
  series: readonly Series[]
  period(row: Row): string
  /** The first is 0. */
  page: number
  onPage(page: number): void
}) {
  const pages = Math.ceil(rows.length / pageSize)
  return (
    <details>
      <summary>
        <span className="two">
          Conferir os valores do gráfico
          <small className="quiet">{rows.length} período(s) no filtro</small>
        </span>
        <Icon of={ChevronDown} />
      </summary>
      <table className="table">
        <thead>
          <tr>
            <th>Período</th>
            {series.map(({ key, label }) => (
              <th key={key} className="n">
                {label}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.slice(page * pageSize, (page + 1) * pageSize).map(row => (
            <tr key={period(row)}>
              <td>{period(row)}</td>
              {series.map(({ key }) => (
                <td key={key} className="n">
                  {chartMoney(row[key])}
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
      {pages > 1 && (
        <nav className="more" aria-label="Páginas dos valores">
          <Button disabled={page === 0} onClick={() => onPage(page - 1)}>
            Anterior
          </Button>
          Página {page + 1} de {pages}
          <Button disabled={page + 1 >= pages} onClick={() => onPage(page + 1)}>
            Próxima
          </Button>
        </nav>
      )}
    </details>
  )
}
