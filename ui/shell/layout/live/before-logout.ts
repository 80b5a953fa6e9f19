type Work = () => unknown

const works = new Set<Work>()

/** What has to be done while the one who is about to leave still may. The answer takes it back. */
export function beforeLogout(work: Work): () => void {
  works.add(work)
  return () => void works.delete(work)
}

/** Nobody is kept here by what fails: whoever does it tells of it. */
export const finishBeforeLogout = (): Promise<unknown> => Promise.allSettled([...works].map(async work => await work()))
