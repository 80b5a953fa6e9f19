/*
 * Shows a small choice of tutorials and plays the one that is pressed. The feed supplies the
 * items, a seed fixed for the life of the panel steers the choice, and the pressed item is kept
 * here until its dialog closes. Cards come before every other state, so a refresh or a failure
 * does not take away videos that are already there; waiting, failure and the plain invitation
 * appear in that order only when there are none.
 */
import './tutorials.css'
import { useState } from 'react'
import { Link } from 'react-router'
import { Button } from '../../shell/kit/buttons/Button'
import { Head } from '../../shell/kit/figures/Head'
import { featuredTutorials } from './featured'
import type { TutorialItem } from './media'
import { TutorialCard } from './TutorialCard'
import { TutorialPlayerDialog } from './TutorialPlayerDialog'
import { useTutorialsFeed } from './use-tutorials-feed'

/** A few things to watch, for whoever has a quiet minute. */
export function FeaturedTutorialsPanel() {
  const { items, busy, error, refresh } = useTutorialsFeed()
  // Drawn once: what somebody is about to press stays where it is.
  const [seed] = useState(() => Math.floor(Math.random() * (2 ** 32 - 1)))
  // The item itself is kept, not its place in the row, so the dialog keeps its video even if a
  // refresh changes the choice.
  const [open, setOpen] = useState<TutorialItem>()
  const shown = featuredTutorials(items, seed)
  return (
    <section className="featured-tutorials" aria-label="Vídeos em destaque">
      <Head above="TUTORIAIS E LIVES" title="Sua central de tutoriais">
        <Link className="btn ghost" to="/tutoriais">
          Ver todos
        </Link>
      </Head>
      {shown.length > 0 ? (
        <div className="tutorials-row">
          {shown.map(item => (
            <TutorialCard key={item.id || item.videoUrl} compact item={item} onOpen={setOpen} />
          ))}
        </div>
      ) : busy ? (
        <p className="quiet">Buscando vídeos…</p>
      ) : error ? (
        <p className="quiet">
          Os vídeos não puderam ser atualizados agora. <Button onClick={refresh}>Tentar novamente</Button>
        </p>
      ) : (
        <p className="quiet">
          Aprenda a usar os recursos do PDV, no seu ritmo. <Link to="/tutoriais">Explorar tutoriais</Link>
        </p>
      )}
      {open && <TutorialPlayerDialog item={open} onClose={() => setOpen(undefined)} />}
    </section>
  )
}
