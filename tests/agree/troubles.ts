import type { Behaviour } from '../../cloud/behaviours'
import type { Place } from './books'
import type { Day, Till } from './day'

/*
 * What happens to an exchange. All of it happens at a certain question to the cloud and not after some milliseconds, so
 * that the same day goes the same way again.
 */

type Trouble = {
  /** Beside the others. */
  often: number
  /** Exchanges in spite of it, and says how that went. */
  exchange(day: Day, at: Place): Promise<string>
}

const troubles: readonly Trouble[] = [
  { often: 10, exchange: async (day, at) => `troca: ${await day.exchange(at)}` },
  { often: 1, exchange: async (day, at) => `troca tudo: ${await day.exchange(at, 'force')}` },
  { often: 6, exchange: badAnswer },
  { often: 2, exchange: cutLine },
  { often: 2, exchange: suddenEnd },
  { often: 4, exchange: busyTill },
]

export function exchange(day: Day, at: Place): Promise<string> {
  const all = troubles.flatMap(trouble => Array<Trouble>(trouble.often).fill(trouble))
  return day.draw.one(all).exchange(day, at)
}

const routes = [
  '*',
  '/api/sync/push',
  '/api/sync/catalog/push',
  '/api/sync/catalog/pull',
  '/api/sync/master',
  '/api/returns/sync',
]

const answers: readonly Behaviour[] = [
  { as: 'lost' },
  { as: 'half' },
  { as: 'cut' },
  { as: 'html' },
  { as: 'rubbish' },
  { twice: true },
  { late: 30 },
  { late: 30, as: 'lost' },
]

async function badAnswer(day: Day, at: Place): Promise<string> {
  const route = day.draw.one(routes)
  const behaviour = { ...day.draw.one(answers), once: day.draw.chance(0.5) }
  const undo = day.company.cloud.when(route, { ...behaviour, from: day.fingerprint(at) })
  const how = await day.exchange(at)
  undo()
  return `troca, mas ${route} ${JSON.stringify(behaviour)}: ${how}`
}

/** An exchange asks the cloud some ten times. */
const someQuestion = (day: Day) => 1 + day.draw.below(12)

async function cutLine(day: Day, at: Place): Promise<string> {
  const question = someQuestion(day)
  const till = day.till(at)
  const undo = whenAsking(till, question, { before: () => till.offline(true) })
  const how = await day.exchange(at)
  undo()
  till.offline(false)
  return `perde a rede na ${question}ª pergunta: ${how}`
}

async function suddenEnd(day: Day, at: Place): Promise<string> {
  const question = someQuestion(day)
  const answered = day.draw.chance(0.5)
  const till = day.till(at)
  await new Promise<void>(resolve => {
    let ended = false
    const end = () => {
      // What the dead program still ends with must not reach the next one.
      if (!ended) till.stop()
      ended = true
      resolve()
      // Who asked hears nothing any more.
      return new Promise(() => {})
    }
    whenAsking(till, question, answered ? { after: end } : { before: end })
    // It may ask less than that.
    day.exchange(at).then(end, end)
  })
  await day.restart(at)
  return `cai ${answered ? 'depois' : 'antes'} da ${question}ª resposta`
}

/** People go on working while the answer is on its way. */
async function busyTill(day: Day, at: Place): Promise<string> {
  const question = someQuestion(day)
  let failure: unknown
  const work = () =>
    day.act(at, { surely: true }).catch(error => {
      failure = error
    })
  const undo = whenAsking(day.till(at), question, { after: work })
  const how = await day.exchange(at)
  undo()
  if (failure) throw failure
  return `trabalhou durante a ${question}ª pergunta: ${how}`
}

type Meanwhile = Partial<Record<'before' | 'after', () => unknown>>

/** Does something when a computer asks the cloud for the nth time from now on: before that, or before it has the answer. */
function whenAsking(till: Till, question: number, { before, after }: Meanwhile): () => void {
  const { desktop } = till
  const { fetch } = desktop
  let asked = 0
  desktop.fetch = async (address, request) => {
    const now = ++asked === question
    if (now) await before?.()
    const answer = await fetch(address, request)
    if (now) await after?.()
    return answer
  }
  return () => {
    desktop.fetch = fetch
  }
}
