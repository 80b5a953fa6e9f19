/*
 * Shows one request from the catalogue with its customer, its lines and a select for its status.
 * It keeps no state: the request comes from the parent, and a newly picked status goes back
 * through `onStatus`.
 */
import { type Fields, listOf, textOf } from '../../../../common/fields'
import { Options } from '../../../shell/kit/fields/ChoiceField'
import { Head } from '../../../shell/kit/figures/Head'
import { Line } from '../../../shell/kit/figures/Line'
import { formatDayAndTime } from '../../../shell/words/dates'
import { formatCents, formatPhone } from '../../../shell/words/formats'

/**
 * The order here is the order in the select. The table of requests takes its labels from the same
 * pairs.
 */
export const requestStandings = [
  ['new', 'Nova'],
  ['contacted', 'Em atendimento'],
  ['closed', 'Conversa concluída'],
  ['cancelled', 'Cancelada'],
] as const

/** What a customer wants to buy. Nothing is sold before it was talked about. */
export const ChosenRequest = ({
  request,
  busy,
  onStatus,
}: {
  /**
   * Its own fields are written like `total_cents`, but the lines in `items_json` use `totalCents`;
   * the two spellings are not interchangeable.
   */
  request: Fields
  busy: boolean
  /**
   * The select shows `request.status`, so a new choice stays visible only once the parent passes
   * down a request that carries it.
   */
  onStatus(status: string): void
}) => (
  <>
    <Head
      above={`#${textOf(request.id)} • ${formatDayAndTime(request.created_at) || textOf(request.created_at)}`}
      title={`${textOf(request.customer_name)} • ${formatCents(request.total_cents)}`}
      below={[formatPhone(request.phone), textOf(request.address)].filter(Boolean).join(' • ')}
    />
    <dl className="bill">
      {listOf(request.items_json).map((item, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the lines stay as they were sent.
        <Line key={at} name={`${textOf(item.quantity)} × ${textOf(item.name)}`} strong>
          {formatCents(item.totalCents)}
        </Line>
      ))}
    </dl>
    {textOf(request.notes) && <p className="store-said">{textOf(request.notes)}</p>}
    <select
      className="input"
      aria-label="Situação da solicitação"
      disabled={busy}
      value={textOf(request.status)}
      onChange={event => onStatus(event.target.value)}
    >
      <Options of={requestStandings} />
    </select>
  </>
)
