let holders = 0

/** An import writes thousands of products. They go up when it is done: at the same time both would take much longer. */
export async function whileUploadWaits<Result>(work: () => Promise<Result>): Promise<Result> {
  holders++
  try {
    return await work()
  } finally {
    holders--
  }
}

export const uploadIsHeld = (): boolean => holders > 0
