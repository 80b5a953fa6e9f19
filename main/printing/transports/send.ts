/** A job that went past the driver: where to, and the spooler's number for it where there is one. */
export type RawSend = { printerName: string; spoolJobId: number | null; acceptedByWindows: true }

export function assertBytes(bytes: Uint8Array | null | undefined): asserts bytes is Uint8Array {
  if (!bytes?.length) throw new Error('O comando ESC/POS ficou vazio.')
}
