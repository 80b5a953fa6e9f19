import { setTimeout as pause } from 'node:timers/promises'
import type { Serial } from '../../../desktop/types'
import { state } from '../../frame/state'
import { whileScaleRests } from '../../scales/serial'
import { serialPortFriendlyError } from '../../scales/serial-failure'
import { assertBytes } from './send'

const speeds = [9600, 19_200, 38_400, 57_600, 115_200]
const tails = new Map<string, Promise<unknown>>()

/** One after the other on each port: two receipts at once would come out as one. */
export function withSerialPrinterLock<Result>(port: string, operation: () => Promise<Result>): Promise<Result> {
  const key = port.trim().toUpperCase()
  const result = (tails.get(key) ?? Promise.resolve()).then(operation)
  const tail = result
    .catch(() => {})
    .then(() => {
      if (tails.get(key) === tail) tails.delete(key)
    })
  tails.set(key, tail)
  return result
}

export async function sendRawToSerialPrinter(portName: unknown, speed: unknown, bytes: Uint8Array): Promise<void> {
  const serial = state.machine.serial()
  if (!serial) throw new Error('O módulo de porta serial não está disponível nesta instalação.')
  const path = String(portName ?? '').trim()
  if (!path) throw new Error('Selecione a porta COM da impressora ou do Bluetooth pareado.')
  assertBytes(bytes)
  const baudRate = speeds.find(known => known === Number(speed)) ?? 9600
  const print = async () => {
    for (let attempt = 1; ; attempt++) {
      try {
        return await write(serial, path, baudRate, bytes)
      } catch (error) {
        if (attempt === 2) throw new Error(serialPortFriendlyError(error, `porta ${path} da impressora`))
        await pause(450)
      }
    }
  }
  await withSerialPrinterLock(path, () => whileScaleRests(path, print))
}

async function write(serial: Serial, path: string, baudRate: number, bytes: Uint8Array): Promise<void> {
  const port = serial.create({ path, baudRate, dataBits: 8, stopBits: 1, parity: 'none' })
  const broken = new Promise<never>((_, reject) => port.on('error', reject))
  broken.catch(() => {})
  try {
    await Promise.race([broken, port.open()])
    await Promise.race([broken, port.write(bytes)])
  } finally {
    if (port.isOpen) await port.close().catch(() => {})
  }
}
