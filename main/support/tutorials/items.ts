import { businessLocalDateTimeToIso, defaultTimezone, isShopTime } from '../../../common/dates'
import { type Fields, idOf, isSet, textOf } from '../../../common/fields'

const liveStates = ['scheduled', 'live', 'ended', 'cancelled'] as const

/** A video, a written guide or a live session, as the maker's site published it. */
export type TutorialItem = ReturnType<typeof tutorialOf> & {
  /** How far the cloud's clock is ahead of this computer's. */
  serverClockOffsetMs: number
}

export function tutorialOf(row: Fields) {
  const zone = zoneOf(row.liveTimezone)
  const status = textOf(row.liveStatus).toLowerCase()
  return {
    id: idOf(row.id),
    title: textOf(row.title),
    description: textOf(row.description),
    category: textOf(row.category) || 'Primeiros passos',
    video_type: textOf(row.video_type) || 'youtube',
    videoUrl: textOf(row.videoUrl) || textOf(row.video_url),
    articleUrl: textOf(row.articleUrl),
    thumbnailUrl: textOf(row.thumbnailUrl) || textOf(row.thumbnail_url),
    dashboardFeatured: isSet(row.dashboardFeatured) || isSet(row.dashboard_featured),
    liveEnabled: isSet(row.liveEnabled),
    /** Empty for one that no clock shows. */
    liveStartsAt: startOf(textOf(row.liveStartsAt), zone),
    liveTimezone: zone,
    liveStatus: liveStates.find(known => known === status) ?? 'scheduled',
    participantCount: idOf(row.participantCount),
    /** Whether this company's account has said that it comes. */
    going: isSet(row.going),
  }
}

export const isPublished = ({ published }: Fields): boolean => ![0, '0', false].includes(published as never)

/** Without a zone of its own it is what the clocks show where the session is held. */
function startOf(start: string, zone: string): string {
  try {
    return isShopTime(start)
      ? businessLocalDateTimeToIso(start.slice(0, 10), start.slice(11, 19), zone)
      : new Date(start).toISOString()
  } catch {
    return ''
  }
}

function zoneOf(value: unknown): string {
  const zone = textOf(value) || defaultTimezone
  try {
    return new Intl.DateTimeFormat('pt-BR', { timeZone: zone }).resolvedOptions().timeZone
  } catch {
    return defaultTimezone
  }
}
