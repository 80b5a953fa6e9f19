import type { Day } from './day'

const mostRounds = 8

/** The lines are whole again, and the computers exchange in any order until nothing waits. */
export async function evening(day: Day): Promise<void> {
  for (let round = 1; round <= mostRounds; round++) {
    const before = stateOf(day)
    day.pass(1)
    for (const at of day.draw.shuffled([...day.tills.keys()])) day.tell(at, `troca à noite: ${await day.exchange(at)}`)
    if (!waiting(day) && stateOf(day) === before) return
  }
  throw new Error(
    `The computers do not come to rest: ${JSON.stringify(day.tills.map(till => till.modules.pendingCounts()))}`,
  )
}

const waiting = (day: Day): boolean =>
  day.tills.some(till => Object.values(till.modules.pendingCounts()).some(count => count > 0))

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
