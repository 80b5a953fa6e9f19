import { expect, test } from 'vitest'
import { featuredTutorials } from './featured'
import { countdown, tutorialLiveStartText, tutorialLiveState } from './live'
import { type TutorialItem, tutorialMedia, tutorialVideoId } from './media'

const item = (fields: Partial<TutorialItem>): TutorialItem => ({
  ...{ id: 1, title: '', description: '', category: 'Vendas', video_type: 'youtube', videoUrl: '', articleUrl: '' },
  ...{ thumbnailUrl: '', dashboardFeatured: false, participantCount: 0, going: false, serverClockOffsetMs: 0 },
  ...{ liveEnabled: false, liveStartsAt: '', liveTimezone: 'America/Sao_Paulo', liveStatus: 'scheduled' },
  ...fields,
})
const film = 'https://youtu.be/QuorvoVid01'
const now = Date.parse('2026-03-10T13:00:00Z')
const session = (liveStatus: TutorialItem['liveStatus'], liveStartsAt = '2026-03-11T14:01:01Z') =>
  item({ id: 9, videoUrl: film, liveEnabled: true, liveStatus, liveStartsAt })

test.each([
  ['https://youtu.be/QuorvoVid01?t=3', 'QuorvoVid01'],
  ['https://www.youtube.com/watch?list=a&v=QuorvoVid01', 'QuorvoVid01'],
  ['https://m.youtube.com/shorts/QuorvoVid01', 'QuorvoVid01'],
  ['https://www.youtube-nocookie.com/embed/QuorvoVid01', 'QuorvoVid01'],
  ['https://www.youtube.com/user/QuorvoVid01', ''],
  ['https://youtu.be/QuorvoVid0', ''],
  ['https://youtube.com.example.com/watch?v=QuorvoVid01', ''],
  ['javascript:alert("youtu.be/QuorvoVid01")', ''],
])('the film of %s is "%s"', (address, id) => {
  expect(tutorialVideoId(address)).toBe(id)
})

test.each([
  [{ videoUrl: film }, 'embed', 'https://www.youtube-nocookie.com/embed/QuorvoVid01?rel=0&playsinline=1'],
  [{ videoUrl: 'https://vimeo.com/1234/' }, 'embed', 'https://player.vimeo.com/video/1234'],
  [{ videoUrl: 'https://vimeo.com/canal/1234' }, 'link', 'https://vimeo.com/canal/1234'],
  [{ video_type: 'upload', videoUrl: 'https://x.test/a.mp4' }, 'video', 'https://x.test/a.mp4'],
  [{ video_type: 'upload', videoUrl: 'javascript:alert(1)' }, 'link', ''],
  [{ video_type: 'article', articleUrl: 'https://a:b@x.test' }, 'article', ''],
])('%j is shown as %s', (fields, kind, address) => {
  expect(tutorialMedia(item(fields))).toMatchObject({ kind, address })
})

test.each([
  [session('scheduled'), 'Live programada', true, true],
  [session('scheduled', '2026-03-10T12:59:00Z'), 'Horário previsto atingido', true, true],
  [session('live'), 'Ao vivo', true, true],
  [session('ended'), 'Live encerrada', false, true],
  [session('cancelled'), 'Live cancelada', false, false],
  [session('live', 'logo'), 'Horário indisponível', false, false],
])('a live session: %#', (live, label, canJoin, canWatch) => {
  expect(tutorialLiveState(live, now)).toMatchObject({ label, canJoin, canWatch })
})

test('the countdown, and the hour where the session is held', () => {
  const { remaining } = tutorialLiveState(session('scheduled'), now)!
  expect(remaining).toBe(90_061)
  expect(countdown(remaining).flat().join(' ')).toBe('01 dias 01 horas 01 min 01 seg')
  expect(tutorialLiveStartText(session('scheduled'))).toBe('11 de mar. de 2026, 11:01')
})

test('the first page shows what was marked for it, else three that stay the same', () => {
  const films = [1, 2, 3, 4, 5].map(id => item({ id, videoUrl: film }))
  const guide = item({ id: 6, video_type: 'article', articleUrl: 'https://x.test' })
  const some = featuredTutorials([...films, guide, session('cancelled')], 7, now)
  expect(some).toHaveLength(3)
  expect(featuredTutorials(films.toReversed(), 7, now)).toEqual(some)

  const marked = [session('ended'), session('live')].map((live, at) => ({ ...live, id: at, dashboardFeatured: true }))
  expect(featuredTutorials([...films, ...marked], 7, now).map(({ id }) => id)).toEqual([1, 0])
})
