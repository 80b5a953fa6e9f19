/*
 * Shows the messages exchanged with one customer and the box for the next reply. Both the messages
 * and the draft belong to the parent; this component only draws them and reports typing.
 */
import { textOf } from '../../../../common/fields'
import { Field } from '../../../shell/kit/fields/Field'
import { Head } from '../../../shell/kit/figures/Head'
import { formatDayAndTime } from '../../../shell/words/dates'
import { formatPhone } from '../../../shell/words/formats'
import type { Thread } from './conversations'

/** The newest message is the lowest, right above the answer. */
export const ChosenThread = ({
  thread: { name, phone, messages },
  reply,
  onReply,
}: {
  /**
   * The messages are drawn in the order given, so they must arrive oldest first.
   */
  thread: Thread
  reply: string
  /**
   * Gets the whole text of the box on each change, untrimmed; typing stops at 2000 characters.
   */
  onReply(text: string): void
}) => (
  <>
    <Head title={name} below={formatPhone(phone)} />
    <div className="roll">
      <ol>
        {messages.map((message, at) => (
          <li key={textOf(message.id) || at} className="store-message">
            <small className="quiet">
              {message.sender === 'store' ? 'Loja' : 'Cliente'} •{' '}
              {formatDayAndTime(message.created_at) || textOf(message.created_at)}
            </small>
            <p className="store-said">{textOf(message.body)}</p>
          </li>
        ))}
      </ol>
    </div>
    <Field label="Responder na área do cliente">
      <textarea
        className="input"
        rows={4}
        maxLength={2000}
        value={reply}
        onChange={event => onReply(event.target.value)}
      />
    </Field>
  </>
)
