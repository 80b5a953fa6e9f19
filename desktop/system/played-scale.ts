/*
 * Merges a played scale into the list of serial ports and sends each opening either to it or to
 * the real serial. The address is asked for its state both when listing and when opening. An open
 * port then reads the cable answer in the background and turns it into 'data' and 'close' events;
 * that reading alone sets isOpen back to false.
 */
import { Events, type Listener } from '../events'
import type { Serial, SerialPort } from '../types'

type Standing = { port: string; plugged: boolean }

/**
 * One more serial port for a development start: behind it stands a scale that is played at an address. Its bytes come as
 * one long answer, which ends when the cable is pulled.
 */
export function withPlayedScale(serial: Serial | null, address: string): Serial {
  const standing = async (): Promise<Standing | null> => {
    const answer = await fetch(address).catch(() => null)
    return answer?.ok ? ((await answer.json()) as Standing) : null
  }
  return {
    async list() {
      // A failing real list counts as empty, so the played scale still shows up.
      const [others, scale] = await Promise.all([serial?.list().catch(() => []), standing()])
      const played = {
        ...{ path: scale?.port ?? '', manufacturer: 'Balança de teste', friendlyName: 'Balança de teste (USB)' },
        ...{ serialNumber: 'TESTE-1', vendorId: '0403', productId: '6001' },
      }
      return [...(others ?? []), ...(scale?.plugged ? [played] : [])]
    },
    // Without a real serial every path lands here, and open() refuses those the scale does not
    // report.
    create: options =>
      options.path.startsWith('balanca-') || !serial
        ? new PlayedPort(options.path, address, standing)
        : serial.create(options),
  }
}

class PlayedPort implements SerialPort {
  isOpen = false
  readonly #events = new Events()
  readonly #cable = new AbortController()

  constructor(
    readonly path: string,
    private readonly address: string,
    private readonly standing: () => Promise<Standing | null>,
  ) {}

  on(event: string, listener: Listener): void {
    this.#events.on(event, listener)
  }

  async open(): Promise<void> {
    const scale = await this.standing()
    if (!scale?.plugged || scale.port !== this.path) throw new Error(`Opening ${this.path}: File not found`)
    // The signal outlives this await: aborting it later also breaks off the body that #read is
    // still looping over.
    const { body } = await fetch(`${this.address}/cable`, { signal: this.#cable.signal })
    this.isOpen = true
    this.#read(body!)
  }

  async #read(bytes: ReadableStream<Uint8Array>): Promise<void> {
    try {
      for await (const part of bytes) this.#events.emit('data', part)
    } catch {
      // Pulled out, or closed from this side.
    }
    this.isOpen = false
    this.#events.emit('close')
  }

  async write(): Promise<void> {
    if (!this.isOpen) throw new Error('Port is not open')
    await fetch(`${this.address}/ask`, { method: 'POST' })
  }

  /**
   * Resolves before the port is closed: the abort makes the loop in #read throw, and only then
   * does 'close' follow.
   */
  async close(): Promise<void> {
    if (!this.isOpen) throw new Error('Port is not open')
    this.#cable.abort()
  }
}
