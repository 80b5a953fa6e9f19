import type { PrintResult } from './types'

/** Whether a document has reached its destination: a printer that took the job, or a file where none stands. */
export const isDelivered = ({ ok, acceptedByWindows, rawEscPos, filePath }: Partial<PrintResult>): boolean =>
  ok === true && (acceptedByWindows === true || rawEscPos === true || !!filePath)
