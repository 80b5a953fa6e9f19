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
  try {
    const { left, top } = JSON.parse(localStorage.getItem(placeKey) || '{}')
    return Number.isFinite(left) && Number.isFinite(top) ? { left, top } : null
  } catch {
    return null
  }
}

export const isStoredMinimized = (): boolean => {
  try {
    return localStorage.getItem(minimizedKey) !== '0'
  } catch {
    return true
  }
}

function store(key: string, value: string): void {
  try {
    localStorage.setItem(key, value)
  } catch {}
}
export const storePlace = (place: Place): void => store(placeKey, JSON.stringify(place))
export const storeMinimized = (minimized: boolean): void => store(minimizedKey, minimized ? '1' : '0')
