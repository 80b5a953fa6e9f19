import type { Db } from './connection'

/**
 * What brings a company's file to today's form, at every opening and in one order. The shop waits for it, so a step costs
 * nothing where there is nothing to do. A step that fails is told and tried again at the next opening; the shop opens.
 */
type OpeningStep = {
  /** Never changes: under this name the file's settings say that the step was done. */
  name: string
  /** The table that it fills from the others when it is new. A repaired file comes without it. */
  fills?: string
  /** Runs a single time for each file. Another text here, and it runs once more. */
  once?: string
  /** Without it nobody can sell: the shop does not open when it fails. */
  needed?: true
  /** Looks after its own transactions. */
  alone?: true
  run(db: Db): void
}

/**
 * What may wait until somebody can sell. Long work, as over a whole table, says with each `yield` where it can pause:
 * no request waits for more than one piece.
 */
type LaterStep = { name: string; fills?: undefined; later(db: Db): Iterable<unknown> }

export type Step = OpeningStep | LaterStep

/** Filled by the program before the first opening: the database knows none of the subsystems. */
export const steps: Step[] = []
