import { idOf } from '../../../../common/fields'

/** The rows that a request names, each once, in the order in which they were chosen. */
export const chosenIds = (chosen: unknown): number[] =>
  [...new Set((Array.isArray(chosen) ? chosen : [chosen]).map(idOf))].filter(Boolean)
