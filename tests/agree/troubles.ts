import type { Behaviour } from '../../cloud/behaviours'
import type { Place } from './books'
import type { Day } from './day'

/*
 * What happens to an exchange. The line is cut or the cloud misbehaves for one computer alone; or the program ends in the
 * middle of it.
 */

const routes = [
  '*',
  '/api/sync/push',
  '/api/sync/catalog/push',
  '/api/sync/catalog/pull',
  '/api/sync/master',
  '/api/returns/sync',
]

const answers: Behaviour[] = [
  { as: 'lost' },
  { as: 'half' },
  { as: 'cut' },
  { as: 'html' },
  { as: 'rubbish' },
  { twice: true },
  { late: 40 },
  { late: 40, as: 'lost' },
]

/** Sends and receives, as far as that goes today. */
export async function exchange(day: Day, at: Place): Promise<string> {
  const { draw } = day
  const till = day.till(at)
  if (draw.chance(0.55)) return `troca: ${await day.exchange(at)}`
  if (draw.chance(0.15)) {
    const after = draw.below(80)
    void till.exchange().catch(() => {})
    await new Promise(next => setTimeout(next, after))
    await day.kill(at)
    return `cai ${after} ms depois de começar a troca`
  }
  if (draw.chance(0.15)) {
    const after = draw.below(80)
    const exchanged = day.exchange(at)
    await new Promise(next => setTimeout(next, after))
    till.offline(true)
    const how = await exchanged
    till.offline(false)
    return `perde a rede ${after} ms depois de começar a troca: ${how}`
  }
  const route = draw.one(routes)
  const behaviour = { ...draw.one(answers), once: draw.chance(0.5) }
  const undo = day.company.cloud.when(route, { ...behaviour, from: day.fingerprint(at) })
  const how = await day.exchange(at)
  undo()
  return `troca, mas ${route} ${JSON.stringify(behaviour)}: ${how}`
}
