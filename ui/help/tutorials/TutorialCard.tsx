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
  const does = item.liveEnabled ? 'Abrir live' : reads ? 'Ler' : 'Assistir'
  return (
    <button
      type="button"
      className={compact ? 'tutorial compact' : 'tutorial'}
      aria-label={`${does}: ${item.title}`}
      disabled={item.liveEnabled && item.liveStatus === 'cancelled'}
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

/** When it is, as long as it is still to come. */
function LiveLine({ item }: { item: TutorialItem }) {
  const live = tutorialLiveState(item, useTutorialClock(item))
  return (
    <small>{live?.status === 'scheduled' ? `${live.label} • ${tutorialLiveStartText(item)}` : watchText(item)}</small>
  )
}

/** What somebody can do about a live session now, or later about its recording. */
export const watchText = ({ liveStatus }: TutorialItem): string =>
  ({ cancelled: 'Transmissão cancelada', ended: 'Ver gravação', live: '', scheduled: '' })[liveStatus] ||
  'Abrir transmissão'
