import { BookOpen, Play } from 'lucide-react'
import { useState } from 'react'
import { Icon } from '../../shell/kit/buttons/Icon'
import { useTutorialClock } from './clock'
import { tutorialLiveStartText, tutorialLiveState } from './live'
import { type TutorialItem, tutorialMedia } from './media'

/** Its picture, or without one what it is about. */
export function TutorialCover({ item }: { item: TutorialItem }) {
  const { kind, poster } = tutorialMedia(item)
  const [missing, setMissing] = useState('')
  const way = <Icon of={kind === 'article' ? BookOpen : Play} />
  return (
    <span className="tutorial-cover">
      {poster && poster !== missing ? (
        <img src={poster} alt="" loading="lazy" onError={() => setMissing(poster)} />
      ) : (
        <span>{item.category}</span>
      )}
      <i>{way}</i>
    </span>
  )
}

/** Something to watch or to read; a press opens it. */
export function TutorialCard({
  item,
  compact = false,
  onOpen,
}: {
  item: TutorialItem
  /** Without its description, where other things matter more. */
  compact?: boolean
  onOpen(item: TutorialItem): void
}) {
  const reads = item.video_type === 'article'
  return (
    <button
      type="button"
      className={compact ? 'tutorial compact' : 'tutorial'}
      aria-label={`${reads ? 'Ler' : 'Assistir'}: ${item.title}`}
      onClick={() => onOpen(item)}
    >
      <TutorialCover item={item} />
      <small>{item.category}</small>
      <b>{item.title}</b>
      {!compact && <span>{item.description || 'Acompanhe o passo a passo.'}</span>}
      {item.liveEnabled ? <LiveLine item={item} /> : <small>{reads ? 'Ler guia' : 'Assistir ao vídeo'}</small>}
    </button>
  )
}

function LiveLine({ item }: { item: TutorialItem }) {
  const live = tutorialLiveState(item, useTutorialClock(item))
  return (
    <small>
      {live?.label}
      {live?.status === 'scheduled' && ` • ${tutorialLiveStartText(item)}`}
    </small>
  )
}
