import type { RegisterSheet } from './use-sheets'

export const counted = (count: number): string => count.toLocaleString('pt-BR')

/** Who stays deleted, and says nothing new, isn't changed either. */
export const updatedCount = ({ updated, onlyRestored }: RegisterSheet, restoring: boolean): number =>
  restoring ? updated : updated - onlyRestored
