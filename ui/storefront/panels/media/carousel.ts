import { type Fields, isSet, numberOf, textOf } from '../../../../common/fields'
import { isRecord } from '../../../../common/json'
import { isVideoUrl } from '../../../shell/words/orders/storefront'

export const mostMedia = 12

/** A photo or a film of the carousel, as the cloud keeps it. */
export type CarouselMediaItem = Fields

export const carouselOf = ({ catalogMedia }: Fields): CarouselMediaItem[] =>
  Array.isArray(catalogMedia) ? catalogMedia.filter(isRecord) : []

/** One from another program may have no id: its place stands for it. */
export const mediaId = ({ id }: CarouselMediaItem, at: number): string => textOf(id) || String(at)

export const newMedia = (before: number): CarouselMediaItem => ({
  id: crypto.randomUUID(),
  ...{ url: '', title: '', caption: '', kind: 'image', active: true, autoplay: true, duration: 7, sortOrder: before },
})

/** One that was taken out meanwhile doesn't come back. */
export const withMedia = (
  list: readonly CarouselMediaItem[],
  id: string,
  change: Partial<CarouselMediaItem>,
): CarouselMediaItem[] => list.map((item, at) => (mediaId(item, at) === id ? { ...item, ...change } : item))

export const typedAddress = (url: string) => ({ url, kind: isVideoUrl(url) ? 'video' : 'image' })

export function movedMedia(list: readonly CarouselMediaItem[], at: number, to: number): CarouselMediaItem[] {
  const [one, other] = [list[at], list[to]]
  if (!one || !other) return [...list]
  return list
    .with(at, other)
    .with(to, one)
    .map((item, sortOrder) => ({ ...item, sortOrder }))
}

/** What the store shows at its top, in its order. */
export const shownMedia = (config: Fields): CarouselMediaItem[] =>
  isSwitchedOn(config.catalog_video_enabled)
    ? carouselOf(config)
        .filter(({ active, productId, url }) => active !== false && !numberOf(productId) && textOf(url))
        .sort((one, other) => numberOf(one.sortOrder) - numberOf(other.sortOrder))
    : []

/** The cloud writes any other number than 0 for yes. */
export const isSwitchedOn = (value: unknown, otherwise = false): boolean =>
  value === undefined || value === null || value === '' ? otherwise : isSet(value) || numberOf(value) !== 0
