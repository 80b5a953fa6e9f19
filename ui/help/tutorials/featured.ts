import { tutorialLiveState } from './live'
import { type TutorialItem, tutorialMedia } from './media'

const few = 3

const isDashboardFeaturedTutorial = ({ dashboardFeatured }: TutorialItem): boolean => dashboardFeatured

/**
 * What the first page offers to watch: what the maker marked for it, or else a few by chance. The same seed finds the same
 * ones, also when the list comes anew.
 */
export function featuredTutorials(items: readonly TutorialItem[], seed: number, now = Date.now()): TutorialItem[] {
  const candidates = items.filter(
    item =>
      tutorialLiveState(item, now)?.status !== 'cancelled' && ['embed', 'video'].includes(tutorialMedia(item).kind),
  )
  const marked = candidates.filter(isDashboardFeaturedTutorial)
  if (marked.length) {
    const comes = (item: TutorialItem) => Number(item.liveEnabled && tutorialLiveState(item, now)?.status !== 'ended')
    return marked.sort((one, other) => comes(other) - comes(one))
  }
  return candidates
    .map(item => ({ item, chance: chanceOf(String(item.id || item.videoUrl), seed) }))
    .sort((one, other) => one.chance - other.chance)
    .slice(0, few)
    .map(({ item }) => item)
}

function chanceOf(name: string, seed: number): number {
  let hash = seed >>> 0
  for (let at = 0; at < name.length; at++) hash = Math.imul(hash ^ name.charCodeAt(at), 16_777_619) >>> 0
  return hash
}
