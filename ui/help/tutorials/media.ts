import { safeHttpUrl } from '../../../common/web-address'
import type { TutorialItem } from '../../../main/support/tutorials/items'

export type { TutorialItem }

export type TutorialMedia = {
  /** A guide to read, a player in a frame, a film of its own, or something that only a browser shows. */
  kind: 'article' | 'embed' | 'video' | 'link'
  /** Empty for one that is not to be opened. */
  address: string
  poster: string
}

const longHosts = ['youtube.com', 'm.youtube.com', 'youtube-nocookie.com']

/** By which the video service knows a film; empty for any other address. */
export function tutorialVideoId(address: string): string {
  const safe = safeHttpUrl(address)
  if (!safe) return ''
  const { hostname, pathname, searchParams } = new URL(safe)
  const host = hostname.replace(/^www\./, '')
  const [first = '', second = ''] = pathname.split('/').slice(1)
  let id = ''
  if (host === 'youtu.be') id = first
  else if (longHosts.includes(host))
    id = pathname === '/watch' ? (searchParams.get('v') ?? '') : /^(embed|shorts|live)$/.test(first) ? second : ''
  return /^[\w-]{11}$/.test(id) ? id : ''
}

function vimeoNumber(address: string): string {
  if (!address) return ''
  const { hostname, pathname } = new URL(address)
  if (!/^(www\.|player\.)?vimeo\.com$/.test(hostname)) return ''
  return /^(?:\/video)?\/(\d+)\/?$/.exec(pathname)?.[1] ?? ''
}

export function tutorialMedia(item: Pick<TutorialItem, 'video_type' | 'videoUrl' | 'articleUrl' | 'thumbnailUrl'>) {
  const own = safeHttpUrl(item.thumbnailUrl)
  const media = (kind: TutorialMedia['kind'], address: string, poster = own): TutorialMedia => ({
    kind,
    address,
    poster,
  })
  if (item.video_type === 'article') return media('article', safeHttpUrl(item.articleUrl))
  const address = safeHttpUrl(item.videoUrl)
  const id = tutorialVideoId(address)
  if (id)
    return media(
      'embed',
      `https://www.youtube-nocookie.com/embed/${id}?rel=0&playsinline=1`,
      own || `https://i.ytimg.com/vi/${id}/hqdefault.jpg`,
    )
  const number = vimeoNumber(address)
  if (number) return media('embed', `https://player.vimeo.com/video/${number}`)
  return media(item.video_type === 'upload' && address ? 'video' : 'link', address)
}
