import '../panels.css'
import { ImageIcon } from 'lucide-react'
import { safeHttpUrl } from '../../../../common/web-address'
import { Icon } from '../../../shell/kit/buttons/Icon'
import { isVideoUrl } from '../../../shell/words/orders/storefront'
import { productImageUrl } from '../../../shell/words/products/product-image'

/** A picture on this computer comes through the program, one on the internet by its own address; nothing else is shown. */
function sourceOf(url: string): string {
  const local = productImageUrl(url)
  return local === url.trim() ? safeHttpUrl(url) : local
}

export function MediaPreview({ url, poster = '' }: { url: string; poster?: string }) {
  const source = sourceOf(url)
  if (!source)
    return (
      <span className="store-media">
        <Icon of={ImageIcon} />
        <small>Prévia da mídia</small>
      </span>
    )
  return (
    <span className="store-media">
      {isVideoUrl(url) ? (
        // biome-ignore lint/a11y/useMediaCaption: the shop's own film, as it uploaded it.
        <video src={source} poster={sourceOf(poster) || undefined} controls playsInline preload="metadata" />
      ) : (
        <img src={source} alt="Prévia da mídia" loading="lazy" referrerPolicy="no-referrer" />
      )}
    </span>
  )
}
