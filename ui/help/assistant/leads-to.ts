import { type Place, redirectFrom, refusalAt } from '../../shell/layout/access'
import type { MenuRow } from '../../shell/layout/menu/menu'
import { safeRoutePath } from '../../shell/safe-route'

/** Where a button of an answer leads whoever asked; undefined where they may not go, and then there is no button. */
export function leadsTo(path: unknown, place: Place, menu: readonly MenuRow[]): string | undefined {
  const safe = safeRoutePath(path)
  if (!safe) return undefined
  const [route = '', ...query] = safe.split(/(?=\?)/)
  // Each line of business sells on a screen of its own.
  const there = route === '/pdv' ? place.vertical.posPath : route
  return redirectFrom(there, place, menu) || refusalAt(there, place) ? undefined : [there, ...query].join('')
}
