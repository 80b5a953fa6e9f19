import { afterEach, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'
import { identifyEmbed } from './player'

let shop: Shop
afterEach(() => shop?.close())

const at = '2026-03-10T13:00:00.000Z'
const route = '/api/experience469.php'
const told = () => shop.pushes.filter(({ channel }) => channel === 'tutorials:updated')
const answers = (tutorials: unknown) => shop.cloud.when(route, { fields: { tutorials } })

test('a list that has not changed is neither written nor told again, and outlives a silent cloud', async () => {
  shop = await openShop({ at, cloud: true, login: julianaPin })
  const first = await shop.invoke('tutorials:list')
  expect(first.map(({ id }) => id)).toEqual([1, 2, 3, 4])
  const written = () => shop.db.prepare('SELECT total_changes()').pluck().get()
  const before = written()
  await shop.invoke('tutorials:refresh')
  expect([written(), told().length]).toEqual([before, 1])

  for (const behaviour of [{ fields: { tutorials: null } }, { as: 'html' } as const]) {
    const restore = shop.cloud.when(route, behaviour)
    await expect(shop.invoke('tutorials:refresh')).rejects.toThrow()
    restore()
  }
  expect(await shop.invoke('tutorials:list')).toHaveLength(4)
})

test('what comes from outside is read field by field', async () => {
  shop = await openShop({ at, cloud: true, login: julianaPin })
  answers([
    { id: 1, title: null, published: '0' },
    {
      id: '2',
      title: 7,
      thumbnail_url: 'x',
      liveTimezone: 'Marte/Norte',
      liveStartsAt: '2026-03-10 19:00',
      going: '1',
    },
    { liveStartsAt: 'amanhã', liveStatus: 'talvez' },
    null,
  ])
  const rows = await shop.invoke('tutorials:list')
  expect(rows).toMatchObject([
    {
      id: 2,
      title: '7',
      thumbnailUrl: 'x',
      liveTimezone: 'America/Sao_Paulo',
      liveStartsAt: '2026-03-10T22:00:00.000Z',
    },
    { id: 0, title: '', category: 'Primeiros passos', liveStartsAt: '', liveStatus: 'scheduled', going: false },
  ])
})

test('a press that comes twice says once that one takes part; a doubtful answer says nothing', async () => {
  shop = await openShop({ at, cloud: true, login: ritaPin })
  await shop.invoke('tutorials:list')
  const attend = (request: object) => shop.invoke('tutorials:rsvp', { id: 4, going: true, ...request })
  const [done, again] = await Promise.allSettled([attend({}), attend({})])
  expect(done).toMatchObject({ status: 'fulfilled', value: { id: 4, going: true, participantCount: 42 } })
  expect(again).toMatchObject({ reason: new Error('Aguarde a confirmação anterior.') })
  expect((await shop.invoke('tutorials:list'))[3]).toMatchObject({ going: true, participantCount: 42 })

  shop.cloud.when(route, { fields: { attendance: { id: 5, going: false } } })
  await expect(attend({ going: false })).rejects.toThrow('O servidor não confirmou sua participação.')
  for (const wrong of [{ id: 0 }, { id: '4' }, { going: 1 }])
    await expect(attend(wrong)).rejects.toThrow('Participação inválida.')
})

test.each([
  [{ video_type: 'article', id: 3, videoUrl: 'https://x.test' }, 'https://site.test/tutoriais.php?tutorial=3'],
  [{ video_type: 'article', id: '3&a=b' }, 'https://site.test/tutoriais.php?tutorial=0'],
  [{ video_url: 'https://x.test/v' }, 'https://x.test/v'],
  [{}, 'https://site.test/tutoriais.php'],
  [{ videoUrl: 'javascript:alert(1)' }, undefined],
  [{ videoUrl: 'file:///etc/passwd' }, undefined],
  [{ videoUrl: 'https://rita:segredo@x.test' }, undefined],
])('%j opens %s', async (item, address) => {
  shop = await openShop({ login: julianaPin, settings: { cloud_site_url: 'https://site.test/' } })
  const opening = shop.invoke('tutorials:open', item)
  if (address) await opening
  else await expect(opening).rejects.toThrow('Endereço do tutorial inválido.')
  expect(shop.desktop.opened).toEqual(address ? [address] : [])
})

test('only a film in a frame hears who shows it', () => {
  const host = 'https://www.youtube-nocookie.com'
  const headers = { referer: 'http://127.0.0.1/', accept: '*/*' }
  expect(identifyEmbed(`${host}/embed/QuorvoVid01?rel=0`, headers)).toEqual({
    accept: '*/*',
    Referer: 'https://com.squirrel.quorvoonline.quorvoonline/',
  })
  for (const other of [
    `${host}/embed/QuorvoVid0`,
    `${host}/embed/QuorvoVid01/x`,
    'http://www.youtube.com/embed/QuorvoVid01',
    'https://www.youtube.com:444/embed/QuorvoVid01',
    'https://a@www.youtube.com/embed/QuorvoVid01',
    'https://www.youtube.com.example.com/embed/QuorvoVid01',
  ])
    expect(identifyEmbed(other, headers)).toBeNull()
})
