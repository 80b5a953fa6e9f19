/*
 * Shows one highlight at a time with buttons that go round in a circle. `Slides` keeps the
 * position and `Slide` decides between film, video notice and picture by the address and the kind.
 * The list must not be empty, because the position is taken modulo its length and the entry is
 * then read directly.
 */
import { ArrowLeft, ArrowRight } from 'lucide-react'
import { useState } from 'react'
import { type Fields, textOf } from '../../../../common/fields'
import { safeHttpUrl } from '../../../../common/web-address'
import { Icon } from '../../../shell/kit/buttons/Icon'

/**
 * Looks for the extension at the end of the address or before a query or fragment, so "a.mp4?x=1"
 * is a film and "a.mp4.jpg" is not.
 */
const isFilm = (url: string): boolean => /\.(mp4|webm|ogg)(?:[?#]|$)/i.test(url)

/** Nobody pays for a film that starts by itself, or gets dizzy from it. */
function mayPlayByItself(): boolean {
  // `connection` does not exist in every browser, hence the cast and the optional reads; without
  // it, data saving counts as off.
  const { connection } = navigator as { connection?: { saveData?: boolean } }
  return !connection?.saveData && !matchMedia('(prefers-reduced-motion: reduce)').matches
}

/** What the store shows at its top, one after the other. */
export function Slides({ slides }: { slides: readonly Fields[] }) {
  const [position, setPosition] = useState(0)
  // The list can shrink while the form is edited: position 3 in a list of two becomes 1.
  const at = position % slides.length
  // Adding the length keeps a step back from going negative: from 0 of 3, (0 - 1 + 3) % 3 is 2.
  const step = (by: number) => setPosition((at + by + slides.length) % slides.length)
  return (
    <div className="store-slides">
      <Slide key={`${at} ${slides[at]!.url}`} of={slides[at]!} alone={slides.length === 1} />
      <span>
        <button type="button" aria-label="Destaque anterior na prévia" onClick={() => step(-1)}>
          <Icon of={ArrowLeft} />
        </button>
        {at + 1}/{slides.length}
        <button type="button" aria-label="Próximo destaque na prévia" onClick={() => step(1)}>
          <Icon of={ArrowRight} />
        </button>
      </span>
    </div>
  )
}

function Slide({ of: { url, posterUrl, kind, title, autoplay }, alone }: { of: Fields; alone: boolean }) {
  const source = safeHttpUrl(url)
  if (isFilm(source)) {
    // Looping is limited to a lone film that started by itself. It is muted because browsers
    // commonly block autoplay with sound.
    const plays = autoplay === true && mayPlayByItself()
    return (
      <video
        src={source}
        poster={safeHttpUrl(posterUrl) || undefined}
        muted
        controls
        playsInline
        preload="none"
        autoPlay={plays}
        loop={plays && alone}
      />
    )
  }
  // A video whose address has no film extension, such as a page that hosts one, cannot go into a
  // video element.
  if (kind === 'video') return <b>▶ Abrir vídeo da loja</b>
  return source && <img src={source} alt={textOf(title) || 'Destaque da loja'} referrerPolicy="no-referrer" />
}
