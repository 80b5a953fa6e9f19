import { state } from './state'

/** A start from the source may not know its version. */
export const programVersion = (): string => state.desktop.version || '1.0.6'
