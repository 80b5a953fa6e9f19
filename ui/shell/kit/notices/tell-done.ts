import { notify } from './notify'

/** What was done. Money that somebody still has to hand over is named first, and stays for as long as that takes. */
export const tellDone = (done: string, toGiveBack = ''): void =>
  toGiveBack ? notify(`${toGiveBack} ${done}`, 'warning', 15_000) : notify(done)
