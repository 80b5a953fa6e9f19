import { isCloudSilent } from './memory'

/** What the work comes to, or null when that takes too long; it goes on all the same. */
export async function within<Result>(ms: number, work: Promise<Result>): Promise<Result | null> {
  let timer: NodeJS.Timeout | undefined
  const late = new Promise<null>(resolve => {
    timer = setTimeout(resolve, ms, null)
    timer.unref()
  })
  return Promise.race([work, late]).finally(() => clearTimeout(timer))
}

/** For what would be good to know from the cloud while somebody stands at the till: a line that hangs may do so for minutes. */
export const whileSomebodyWaits = <Result>(work: Promise<Result>): Promise<Result | null> =>
  within(isCloudSilent() ? 500 : 5000, work)
