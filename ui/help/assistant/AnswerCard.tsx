/*
 * Shows one card of an assistant's answer: its figures, a short preview of its rows, buttons to
 * the screens with the full data, and the time it was queried. The readers in card decide what the
 * data holds, and each part is left out when it has nothing to show. Where a button may lead
 * depends on the shell's state, not on the card alone.
 */
import { ArrowRight } from 'lucide-react'
import { useNavigate } from 'react-router'
import type { Fields } from '../../../common/fields'
import { recordOf } from '../../../common/json'
import type { AssistantCard } from '../../../main/assistant/tools/tool'
import { Icon } from '../../shell/kit/buttons/Icon'
import { Figure } from '../../shell/kit/figures/Figure'
import { Head } from '../../shell/kit/figures/Head'
import { Table } from '../../shell/kit/lists/Table'
import { useShell } from '../../shell/layout/shell'
import { formatIsoDate, formatTime } from '../../shell/words/dates'
import { columnsOf, figuresOf, rowsOf, valueText } from './card'
import { leadsTo } from './leads-to'

/**
 * More rows than this are cut off, and the hint to open the screen appears: of 6 rows, 4 are
 * shown.
 */
const shownRows = 4

/** What an answer was read from, in short, and the ways to the screens that have all of it. */
export function AnswerCard({ card, onLeave }: { card: AssistantCard; onLeave(): void }) {
  // The menu is split off because leadsTo takes it separately from the operator, device role and
  // vertical.
  const { menu, ...place } = useShell('menu', 'operator', 'deviceRole', 'vertical')
  const navigate = useNavigate()
  const { title, period, data, queriedAt } = card
  const rows = rowsOf(data)
  const figures = figuresOf(data)
  // An action for which leadsTo finds no way is dropped, so no button leads nowhere.
  const actions = card.actions.flatMap(({ label, path }) => {
    const to = leadsTo(path, place, menu)
    return to ? [{ label, to }] : []
  })
  // The set merges equal ends: a period from and to the same day shows that day once, not twice
  // with "a" between.
  const days = period && [...new Set([period.from, period.to])].map(day => formatIsoDate(day)).join(' a ')
  return (
    <section className="answer-card" aria-label={title}>
      <Head title={title} below={days} />
      {figures.length > 0 && (
        <div className="figures">
          {figures.map(({ label, value, type }) => (
            <Figure key={label} name={label}>
              {valueText(value, type)}
            </Figure>
          ))}
        </div>
      )}
      {rows.length > 0 && (
        <Table<Fields>
          columns={columnsOf(data).map(({ key, label, type }) => ({
            key,
            label,
            number: typeof rows[0]![key] === 'number',
            // Each cell is worded by its column's type, whereas the number flag above is judged
            // from the first row alone.
            cell: row => valueText(row[key], type),
          }))}
          rows={rows.slice(0, shownRows)}
          rowKey={row => rows.indexOf(row)}
        />
      )}
      {(rows.length > shownRows || recordOf(data).previewLimited === true) && (
        <small className="quiet">Prévia. Abra a tela para conferir todos os detalhes.</small>
      )}
      {actions.length > 0 && (
        <nav className="menu" aria-label={`Abrir: ${title}`}>
          {actions.map(({ label, to }) => (
            <button
              key={`${label} ${to}`}
              type="button"
              onClick={() => {
                navigate(to)
                // Lets the owner react to the departure; the assistant's window closes itself
                // here.
                onLeave()
              }}
            >
              {label}
              <Icon of={ArrowRight} />
            </button>
          ))}
        </nav>
      )}
      <small className="quiet">Consultado às {formatTime(queriedAt)}</small>
    </section>
  )
}
