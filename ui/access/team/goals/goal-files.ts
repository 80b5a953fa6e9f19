/*
 * Turns the listed people into files: a semicolon-separated text that the browser downloads, and a
 * PDF report requested over the renderer's channel. Both take the rows in the order given and
 * neither filters them.
 */
import { type MemberKind, monthRange, type TeamRow } from '../../../../common/people/team-goals'
import { rendererApi } from '../../../shell/client'
import { peopleNames, reachOf } from './people-names'
import type { TeamMonth } from './use-team-month'

/** A spreadsheet program would run what begins with one of these signs. */
const cell = (value: string | number) =>
  `"${String(value)
    .replace(/^(?=[=+@-])/, "'")
    .replaceAll('"', '""')}"`

export function goalsCsv(rows: readonly TeamRow[]): string {
  const lines = rows.map(({ name, kind, orders, amount, goal, progress, bonusDue }) =>
    [name, kind === 'user' ? 'Funcionário' : 'Vendedor', orders, amount, goal.amount, goal.orders, progress, bonusDue]
      .map(cell)
      .join(';'),
  )
  const head = 'Nome;Tipo;Pedidos;Vendido;Meta valor;Meta pedidos;Conclusão %;Bônus previsto'
  // The leading byte order mark lets spreadsheet programs such as Excel recognise UTF-8; without
  // it accents may come out garbled.
  return `\uFEFF${[head, ...lines].join('\r\n')}`
}

export function downloadCsv(text: string, name: string): void {
  const url = URL.createObjectURL(new Blob([text], { type: 'text/csv;charset=utf-8' }))
  const link = document.createElement('a')
  link.href = url
  link.download = name
  link.click()
  // An object URL keeps its blob in memory until it is revoked, so it is released once the click
  // has started the download.
  URL.revokeObjectURL(url)
}

export function saveGoalsPdf(team: TeamMonth, kind: MemberKind, rows: readonly TeamRow[]) {
  const { month, rule } = team
  const { first, last } = monthRange(month)
  // Columns find their values by flat keys, so both targets are lifted out of the nested goal. The
  // promise is returned for the caller to handle a failure.
  return rendererApi.invoke('reports:export-pdf', {
    title: `Metas mensais · ${peopleNames[kind]} · ${month}`,
    dateFrom: first,
    dateTo: last,
    columns: [
      { key: 'name', label: 'Pessoa' },
      { key: 'orders', label: 'Pedidos', type: 'number' },
      { key: 'amount', label: 'Vendido', type: 'money' },
      { key: 'target', label: 'Meta R$', type: 'money' },
      { key: 'orderTarget', label: 'Meta pedidos', type: 'number' },
      { key: 'progress', label: 'Conclusão %', type: 'number' },
      { key: 'bonusDue', label: 'Bônus previsto', type: 'money' },
    ],
    rows: rows.map(row => ({ ...row, target: row.goal.amount, orderTarget: row.goal.orders })),
    notes: [rule, reachOf(team, kind)],
  })
}
