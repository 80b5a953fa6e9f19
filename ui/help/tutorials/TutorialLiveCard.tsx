/*
 * Presents a live session with its start, its countdown and the button for saying whether one will
 * come. The card adds a cover that opens the session, while the details can also stand alone. Time
 * comes from the tutorial clock and is turned into a live state, which decides which parts are
 * drawn.
 */
import { Button } from '../../shell/kit/buttons/Button'
import { Tag } from '../../shell/kit/figures/Tag'
import { Notice } from '../../shell/kit/notices/Notice'
import { useAction } from '../../shell/request'
import { useTutorialClock } from './clock'
import { countdown, tutorialLiveStartText, tutorialLiveState } from './live'
import type { TutorialItem } from './media'
import { TutorialCover, watchText } from './TutorialCard'

type Props = {
  item: TutorialItem
  onAttendance(record: { id: number; going: boolean }): void
}

/** A session at which one can ask: when it is, who comes, and the way in. */
export function TutorialLiveCard({ item, onAttendance, onOpen }: Props & { onOpen(item: TutorialItem): void }) {
  // The details stand beside the cover button and not inside it, because they hold a button of
  // their own and HTML does not allow one within another.
  return (
    <article className="tutorial-live">
      <button type="button" className="tutorial" aria-label={`Abrir live: ${item.title}`} onClick={() => onOpen(item)}>
        <TutorialCover item={item} />
        <small>ENCONTRO NO YOUTUBE</small>
        <b>{item.title}</b>
        <span>{watchText(item)}</span>
      </button>
      <TutorialLiveDetails item={item} onAttendance={onAttendance} />
    </article>
  )
}

export function TutorialLiveDetails({ item, onAttendance }: Props) {
  const live = tutorialLiveState(item, useTutorialClock(item))
  // Whether one is going is not kept here: the button and the count read the item, so they change
  // once the parent, told through onAttendance, hands down a new one.
  const attend = useAction('tutorials:rsvp', onAttendance)
  // Must stay below the hooks, which React needs in the same order at each drawing.
  if (!live) return null
  const { id, going } = item
  const words = going ? 'Vou participar · cancelar' : 'Vou participar'
  // A scheduled session whose remaining time has run down to 0 shows the waiting line instead of a
  // countdown. The button also stays for somebody who is going when joining is no longer possible,
  // so that they can still cancel.
  return (
    <>
      <p>
        <Tag type={live.status === 'live' ? 'success' : undefined}>{live.label}</Tag>
        <span className="two">
          {tutorialLiveStartText(item)}
          <small className="quiet">Horário de {item.liveTimezone.replace('America/', '').replaceAll('_', ' ')}</small>
        </span>
      </p>
      {live.status === 'scheduled' &&
        (live.remaining ? (
          <dl className="tutorial-countdown" aria-label="Tempo até o horário programado">
            {countdown(live.remaining).map(([figure, unit]) => (
              <div key={unit}>
                <dd>{figure}</dd>
                <dt>{unit}</dt>
              </div>
            ))}
          </dl>
        ) : (
          <p className="quiet">Aguardando o início da transmissão no YouTube.</p>
        ))}
      <p className="quiet">{item.participantCount} conta(s) confirmada(s)</p>
      {(live.canJoin || going) && (
        <>
          <Button aria-pressed={going} busy={attend.busy && 'Salvando…'} onClick={() => attend({ id, going: !going })}>
            {words}
          </Button>
          <small className="quiet">Participação vinculada à sua conta.</small>
        </>
      )}
      <Notice of={attend} />
    </>
  )
}
