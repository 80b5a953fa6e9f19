import type { Serial, SerialPort } from '../../../desktop/types'
import type { ScaleConfig } from '../config'

export type ListedPort = Awaited<ReturnType<Serial['list']>>[number]

export const samePath = (one: string, other: string): boolean => one.toLowerCase() === other.toLowerCase()

/** Where the scale is now. Behind another USB port it has another path, and still its own number. */
export function identityPort(
  ports: readonly ListedPort[],
  { path, serialNumber, vendorId, productId }: Pick<ScaleConfig, 'path' | 'serialNumber' | 'vendorId' | 'productId'>,
): string {
  if (!serialNumber) return path
  const found = ports.filter(
    port =>
      port.serialNumber === serialNumber &&
      (!vendorId || port.vendorId === vendorId) &&
      (!productId || port.productId === productId),
  )
  return found.length === 1 ? found[0]!.path : path
}

/** Lets a port go. A driver that hangs keeps nobody waiting for long. */
export async function safeClose(port: SerialPort | null): Promise<void> {
  if (!port?.isOpen) return
  let limit: NodeJS.Timeout | undefined
  const late = new Promise<void>(resolve => {
    limit = setTimeout(resolve, 800)
  })
  try {
    await Promise.race([port.close(), late])
  } catch {
    // Closed already, or pulled out.
  } finally {
    clearTimeout(limit)
  }
}

/** One to sixteen bytes, written as pairs of hexadecimal digits; null for anything else. */
export function commandBytes(hex: string): Uint8Array | null {
  return /^([\da-f]{2}){1,16}$/i.test(hex) ? Buffer.from(hex, 'hex') : null
}
