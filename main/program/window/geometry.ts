/*
 * Turns bounds of unknown quality into a rectangle that fits one display. The display is picked
 * first, by how much of the window it shows; then come the minimum size, the size and the
 * position, in that order, because the size is held above the minimum and the position depends on
 * the size.
 */
import type { Area } from '../../../desktop/types'
import { state } from '../../frame/state'
import { clampWindowValue } from '../../frame/values'

type Bounds = Partial<Record<keyof Area, unknown>>
export type WindowGeometry = Area & { minWidth: number; minHeight: number }

const finite = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value)

/** The work area that shows most of a window; the primary one when no display shows any of it. */
function displayForWindowBounds(bounds: Bounds): Area {
  const displays = state.desktop.displays()
  const x = finite(bounds.x) ? bounds.x : 0
  const y = finite(bounds.y) ? bounds.y : 0
  const width = finite(bounds.width) ? Math.max(1, bounds.width) : 1
  const height = finite(bounds.height) ? Math.max(1, bounds.height) : 1

  let best = (displays.find(one => one.primary) ?? displays[0])?.workArea
  let most = 0
  for (const { workArea } of displays) {
    const across = Math.min(x + width, workArea.x + workArea.width) - Math.max(x, workArea.x)
    const down = Math.min(y + height, workArea.y + workArea.height) - Math.max(y, workArea.y)
    // Either length is negative when window and display lie apart on that axis. Without raising
    // both to 0, two negative lengths would multiply into a positive area.
    const shown = Math.max(0, across) * Math.max(0, down)
    if (shown > most) {
      most = shown
      best = workArea
    }
  }
  return best ?? { x: 0, y: 0, width: 1480, height: 920 }
}

/** Where a window goes so that all of it can be seen, whatever was stored or unplugged. */
export function safeWindowGeometry(bounds: Bounds): WindowGeometry {
  const area = displayForWindowBounds(bounds)
  // On a display 640 wide the minimum becomes 640, so it does not pass the upper limit given to
  // the clamp below.
  const minWidth = Math.max(1, Math.min(720, area.width))
  const minHeight = Math.max(1, Math.min(540, area.height))
  const width = clampWindowValue(Number(bounds.width) || Math.min(1480, area.width), minWidth, area.width)
  const height = clampWindowValue(Number(bounds.height) || Math.min(920, area.height), minHeight, area.height)
  // One coordinate without the other is dropped and the window is centred.
  const placed = finite(bounds.x) && finite(bounds.y)
  const x = placed ? bounds.x : area.x + (area.width - width) / 2
  const y = placed ? bounds.y : area.y + (area.height - height) / 2
  return {
    x: clampWindowValue(x, area.x, area.x + area.width - width),
    y: clampWindowValue(y, area.y, area.y + area.height - height),
    width,
    height,
    minWidth,
    minHeight,
  }
}
