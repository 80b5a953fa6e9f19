/** A push is on its way to the cloud: what it says of the stock may arrive before or after anything else that is sent. */
let underWay = 0

export const pushIsUnderWay = (): boolean => underWay > 0

export async function whileUnderWay<Result>(work: () => Promise<Result>): Promise<Result> {
  underWay++
  try {
    return await work()
  } finally {
    underWay--
  }
}
