import { readStored, store } from '../../../shell/stored'

export type Place = { left: number; top: number }
export type Size = { width: number; height: number }

const placeKey = 'quorvoonline:pix-dock-position:v2'
const minimizedKey = 'quorvoonline:pix-dock-minimized:v2'
const margin = 10

/** Wholly inside the window; where there is not enough of it, the upper left corner stays in reach. */
export function insideWindow({ left, top }: Place, dock: Size, window: Size): Place {
  const within = (at: number, length: number, room: number) => Math.max(margin, Math.min(at, room - length - margin))
  return { left: within(left, dock.width, window.width), top: within(top, dock.height, window.height) }
}

/** Where somebody put it. Without a place of its own it lies at the foot of the catalogue. */
export function storedPlace(): Place | null {
  const { left, top } = (readStored(placeKey) ?? {}) as Partial<Place>
  return Number.isFinite(left) && Number.isFinite(top) ? { left: left!, top: top! } : null
}
export const storePlace = (place: Place): void => store(placeKey, place)

export const isStoredMinimized = (): boolean => readStored(minimizedKey) !== 0
export const storeMinimized = (minimized: boolean): void => store(minimizedKey, minimized ? 1 : 0)
