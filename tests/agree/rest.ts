import type { Day } from './day'

const mostRounds = 12

/**
 * The lines are whole again, and the computers exchange in any order until nothing waits. Left to itself, a till that has
 * nothing to tell asks for prices and people alone, so in the end somebody has each of them ask for everything. The Host
 * then looks through its shelves as well, and tells at the next one what it would buy.
 */
export async function rest(day: Day): Promise<void> {
  let calm = 0
  for (let round = 1; round <= mostRounds; round++) {
    const before = stateOf(day)
    day.pass(1)
    for (const at of day.draw.shuffled([...day.tills.keys()]))
      day.tell(at, `troca: ${await day.exchange(at, calm ? 'hand' : undefined)}`)
    calm = !waiting(day) && stateOf(day) === before ? calm + 1 : 0
    if (calm > 2) return
  }
  throw new Error(
    `The computers do not come to rest: ${JSON.stringify(day.tills.map(till => till.modules.pendingCounts()))}`,
  )
}

function waiting({ tills, company, sharesSales }: Day): boolean {
  if (company.account.commands.some(command => command.status === 'pending' && !isForNobody(company, command)))
    return true
  return tills.some(({ modules }) => {
    const { sales, returns, stockMovements } = modules.pendingCounts()
    // Who gave what back is not told either.
    return sales + stockMovements + (sharesSales ? returns : 0) > 0
  })
}

/** A computer that is gone for good never hears what it is asked. */
export const isForNobody = ({ account, computers }: Day['company'], { deviceId }: { deviceId: string }): boolean =>
  account.devices.findIndex(({ id }) => id === deviceId) >= computers.length

/** How far the cloud is, and each computer after it. */
function stateOf({ company, tills }: Day): string {
  const { catalogRevision, saleRevision, master, movements, returns } = company.account
  const read = tills.map(({ db }) =>
    db
      .prepare(
        "SELECT value FROM settings WHERE key IN ('catalog_cloud_revision', 'host_master_revision', 'returns_cloud_revision') ORDER BY key",
      )
      .pluck()
      .all(),
  )
  return JSON.stringify([catalogRevision, saleRevision, master.revision, movements.size, returns?.revision, read])
}
