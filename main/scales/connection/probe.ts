/*
 * Tries one port with one set of line settings and tells whether a scale speaks there. Bytes go
 * through a frame decoder, and two frames of the same protocol in a row end the try with a result;
 * a timer, an abort, a closed port or an error ends it with null. All these ways meet in one
 * finishing step, which runs once, reports the diagnostic and closes the port before the promise
 * resolves. The promise never rejects.
 */
import type { ScaleProtocol } from '../../../common/selling/scale'
import type { Serial, SerialPort } from '../../../desktop/types'
import { messageOf } from '../../frame/failure'
import { type DecodedFrame, decodeFrame } from '../protocol/decode'
import { FrameDecoder } from '../protocol/frames'
import type { DetectionCandidate } from './candidates'
import { commandBytes, safeClose } from './ports'

/** What became of one try. */
export type ProbeDiagnostic = {
  path: string
  opened: boolean
  bytes: number
  recognized: number
  reason:
    | 'open-timeout'
    | 'open-error'
    | 'io-error'
    | 'no-response'
    | 'unknown-response'
    | 'single-response'
    | 'recognized'
  error?: string
}

export type ProbeResult = {
  protocol: ScaleProtocol
  readMode: 'polling' | 'continuous'
  commandHex: string
  sample: DecodedFrame
}

type Limits = {
  signal?: AbortSignal
  timeoutMs?: number
  openTimeoutMs?: number
  totalTimeoutMs?: number
  onPort?(port: SerialPort): void
  onDiagnostic?(diagnostic: ProbeDiagnostic): void
}

/** Listens at one port with one set of line settings, first silently, then asking. Two frames of one kind are a scale. */
export function probe(
  serial: Serial,
  { path, profile, candidate }: { path: string; profile: string; candidate: DetectionCandidate },
  { signal, timeoutMs = 1200, openTimeoutMs = 2500, totalTimeoutMs = 4000, onPort, onDiagnostic }: Limits = {},
): Promise<ProbeResult | null> {
  // Nothing is opened and no diagnostic is reported when the search was cancelled beforehand.
  if (signal?.aborted) return Promise.resolve(null)
  return new Promise(resolve => {
    // The reason is kept up to date as the try goes on, so whatever ends it finds the right one in
    // place. If the port never opens in time, 'open-timeout' simply stays.
    const diagnostic: ProbeDiagnostic = { path, opened: false, bytes: 0, recognized: 0, reason: 'open-timeout' }
    const timers: NodeJS.Timeout[] = []
    let port: SerialPort | null = null
    let done = false

    // Closing the port may itself raise 'close' or 'error', which lead back here; the flag makes
    // the first ending the only one.
    const finish = (result: ProbeResult | null = null) => {
      if (done) return
      done = true
      for (const timer of timers) clearTimeout(timer)
      signal?.removeEventListener('abort', cancel)
      onDiagnostic?.({ ...diagnostic })
      // The next try may want the same port.
      safeClose(port).then(() => resolve(result))
    }
    const cancel = () => finish()
    const fail = (error: unknown) => {
      if (done) return
      // The same event means two things: before the port is open it could not be opened,
      // afterwards the line broke.
      diagnostic.reason = diagnostic.opened ? 'io-error' : 'open-error'
      diagnostic.error = messageOf(error).slice(0, 240)
      finish()
    }
    const after = (ms: number, work: () => void) => void timers.push(setTimeout(work, ms))

    signal?.addEventListener('abort', cancel)
    // Limits the whole try, opening included. The opening has its own shorter limit, which is
    // lifted once the port is open.
    after(totalTimeoutMs, cancel)
    const opening = setTimeout(cancel, openTimeoutMs)
    timers.push(opening)

    const { baudRate, dataBits, stopBits, parity, commandHex } = candidate
    let asked = false
    const ask = (command: Uint8Array) => {
      if (done) return
      asked = true
      port?.write(command).catch(fail)
      // Asks again until the try ends. With the default 1200 ms of listening, the command goes out
      // at about 180, 430, 680, 930 and 1180 ms.
      after(250, () => ask(command))
    }
    const frames = new FrameDecoder()
    let count = 0
    let protocol: ScaleProtocol | undefined
    const hear = (bytes: Uint8Array) => {
      if (done) return
      diagnostic.bytes += bytes.length
      // Bytes alone only prove that something talks. Once a frame was recognized, later noise must
      // not hide that.
      if (!diagnostic.recognized) diagnostic.reason = 'unknown-response'
      for (const frame of frames.push(bytes)) {
        const sample = decodeFrame(frame, { profile: candidate.profile ?? profile })
        // A bare number may come from anything.
        if (!sample || sample.protocol === 'numeric') continue
        // Only an unbroken run of one protocol counts. A, B, B is accepted at the second B, while
        // A, B, A, B is not, although `recognized` then stands at 4.
        if (sample.protocol !== protocol) count = 0
        protocol = sample.protocol
        count += 1
        diagnostic.recognized += 1
        diagnostic.reason = count === 1 ? 'single-response' : 'recognized'
        if (count === 2)
          return finish({
            protocol,
            sample,
            readMode: asked ? 'polling' : 'continuous',
            commandHex: asked ? commandHex : '',
          })
      }
    }

    try {
      const opened = serial.create({ path, baudRate, dataBits, stopBits, parity })
      port = opened
      onPort?.(opened)
      opened.on('error', fail)
      opened.on('close', cancel)
      opened.on('data', hear)
      opened.open().then(() => {
        // It opened after its time: nobody listens any more, and the next try needs it.
        if (done) return void safeClose(opened)
        clearTimeout(opening)
        diagnostic.opened = true
        diagnostic.reason = 'no-response'
        after(timeoutMs, cancel)
        const command = commandBytes(commandHex)
        // The 180 ms of silence let a scale that sends by itself be heard first. If both frames
        // arrive before the first question, the result says 'continuous' and holds no command.
        if (command) after(180, () => ask(command))
      }, fail)
    } catch (error) {
      fail(error)
    }
  })
}
