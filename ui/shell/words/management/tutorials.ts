type Tutorial = { dashboardFeatured?: unknown; dashboard_featured?: unknown; published?: unknown; video_type?: unknown }

const isOne = (value: unknown) => value === 1 || value === '1'

export function isDashboardFeaturedTutorial(tutorial: Tutorial): boolean {
  const { published } = tutorial
  return (
    (tutorial.dashboardFeatured === true || isOne(tutorial.dashboardFeatured) || isOne(tutorial.dashboard_featured)) &&
    !(published === 0 || published === '0' || published === false) &&
    tutorial.video_type !== 'article'
  )
}

export function splitCountdown(seconds: number) {
  const left = Math.max(0, Math.floor(seconds) || 0)
  return {
    days: Math.floor(left / 86_400),
    hours: Math.floor(left / 3600) % 24,
    minutes: Math.floor(left / 60) % 60,
    seconds: left % 60,
  }
}

type LiveTutorial = { liveStartsAt?: unknown; liveTimezone?: unknown }

export function formatLiveStart(tutorial: LiveTutorial): string {
  try {
    return new Intl.DateTimeFormat('pt-BR', {
      dateStyle: 'medium',
      timeStyle: 'short',
      timeZone: String(tutorial.liveTimezone || 'America/Sao_Paulo'),
    }).format(new Date(String(tutorial.liveStartsAt)))
  } catch {
    return 'Horário indisponível'
  }
}
