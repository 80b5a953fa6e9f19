/*
 * Keeps the serial connection to a scale alive: it opens the configured port, turns the incoming
 * bytes into readings, notices silence or loss and tries again later. A connection runs from start
 * through the chain to #connect, #open, #listen and #opened; from then on the port's events drive
 * it, and readings leave through onWeight and onStatus. #letGo raises the epoch, and work that was
 * awaited or scheduled before compares its own copy with it before it touches shared state.
 * Detection needs the ports for itself, so it stops the connection, waits for the closing and
 * keeps start out through #abort until the search is over.
 */
import type { ReadingStatus, ScaleReading, ScaleSearchProgress, ScaleStatus } from '../../../common/selling/scale'
import { scaleProfiles } from '../../../common/selling/scale'
import type { SettingsOf } from '../../../common/settings/table'
import type { Serial, SerialPort } from '../../../desktop/types'
import { messageOf } from '../../frame/failure'
import type { ScaleConfig } from '../config'
import { decodeFrame } from '../protocol/decode'
import { FrameDecoder } from '../protocol/frames'
import { silenceMs, WeightTracker } from '../protocol/tracker'
import { serialPortFriendlyError } from '../serial-failure'
import { commandBytes, identityPort, safeClose, samePath } from './ports'
import { type Found, searchScale } from './search'

export type ScaleContext = {
  /** Null where this installation has no serial ports. */
  getSerial(): Serial | null
  /**
   * Asked anew for every status, connection and request, so a poll may see another command than
   * the one the port was opened with.
   */
  getConfig(): ScaleConfig
  saveConfig(values: SettingsOf<string>): void
  onStatus(status: ScaleStatus): void
  onWeight(reading: ScaleReading): void
  /** Ports that belong to other devices. */
  excludedPorts?(): string[]
}

export type DetectRequest = { preferredPath?: string; profile?: string; autoAdd?: boolean }
export type Detected = ScaleStatus & { detected: true; protocol: string; message: string }

const idle: ScaleReading = {
  ...{ weight: null, valid: false, stable: false, status: 'waiting' },
  ...{ receivedAt: null, readingId: null, cycleId: null },
}

/**
 * Without this limit an open that never settles would hold up the chain, and with it each later
 * start.
 */
const openLimitMs = 2500
const reconnectMs = 4000
const busySearching = 'Aguarde ou cancele a detecção da balança.'

/**
 * The one connection between this computer and its scale. Each stop ends a connection for good: whatever it still has
 * under way carries its epoch, and does nothing once that is over.
 */
export class ScaleService {
  /**
   * Set before the port has finished opening, so a port being here doesn't mean that it is open;
   * isOpen tells that.
   */
  #port: SerialPort | null = null
  /** The port that was let go last. The system gives it out again only when it is closed. */
  #closing: Promise<void> = Promise.resolve()
  #epoch = 0
  #ended = false
  #lastReading: ScaleReading = { ...idle, status: 'disconnected' }
  #lastError = ''
  /**
   * Kept apart from #lastError, which the next connection clears; the reason of a failed search
   * outlives the reconnect that follows it.
   */
  #detectionError = ''
  #progress: ScaleSearchProgress | null = null
  /**
   * Doubles as the sign that a search is running: while it is set, start and a second detect are
   * refused.
   */
  #abort: AbortController | null = null
  /** Starts run one after another. */
  #chain: Promise<unknown> = Promise.resolve()
  #poll: NodeJS.Timeout | undefined
  #stale: NodeJS.Timeout | undefined
  #reconnect: NodeJS.Timeout | undefined
  #openCancel: (() => void) | null = null

  constructor(private readonly context: ScaleContext) {}

  status(): ScaleStatus {
    const { enabled, mode, profile, baudRate, parity, path } = this.context.getConfig()
    return {
      ...{ enabled, mode, profile, baudRate, parity },
      model: scaleProfiles[profile as keyof typeof scaleProfiles] ?? scaleProfiles.auto,
      connected: this.#port?.isOpen === true,
      port: this.#port?.path ?? path,
      lastReading: this.#lastReading,
      lastError: this.#lastError,
      detecting: this.#abort !== null,
      progress: this.#progress,
      detectionError: this.#detectionError,
    }
  }

  emit(): ScaleStatus {
    const status = this.status()
    if (!this.#ended) this.context.onStatus(status)
    return status
  }

  /** There is no weight, and this is why. */
  invalid(status: ReadingStatus = 'waiting'): void {
    this.#lastReading = { ...idle, status, ...(status === 'stale' && { stale: true }) }
    if (!this.#ended) this.context.onWeight(this.#lastReading)
  }

  /** Whether the scale's port is this one, and open. */
  holds(path: string): boolean {
    return this.#port?.isOpen === true && samePath(this.#port.path, path.trim())
  }

  stop(): ScaleStatus {
    this.#letGo()
    this.invalid('disconnected')
    return this.emit()
  }

  /** Stops, and waits until somebody else can open the port. */
  async release(): Promise<void> {
    this.stop()
    await this.#closing
  }

  /** Another company is opened, and its scale is another service's. */
  end(): void {
    // Set before the abort and the closing, so that nothing they cause is reported through the
    // context any more.
    this.#ended = true
    this.#abort?.abort()
    this.#letGo()
  }

  #letGo(): void {
    // The epoch goes first: the pending open that is cancelled below rejects, and #connect must
    // already see that its connection is over, or it would report a failure and schedule a
    // reconnect.
    this.#epoch += 1
    clearInterval(this.#poll)
    clearTimeout(this.#stale)
    clearTimeout(this.#reconnect)
    this.#openCancel?.()
    this.#forgetPort()
  }

  #forgetPort(): void {
    const port = this.#port
    // Cleared before the port closes, so its own "close" event no longer counts as a loss. The new
    // promise includes the earlier one: of two ports let go in quick succession, both are waited
    // for.
    this.#port = null
    if (port) this.#closing = Promise.all([this.#closing, safeClose(port)]).then(() => {})
  }

  /** Connects the scale that is configured. Only with `throwOnError` the caller hears of a failure. */
  async start({ throwOnError = false } = {}): Promise<ScaleStatus> {
    // Checked here for an immediate answer and again when its turn comes, as a search may have
    // begun while earlier starts were running.
    if (this.#abort) throw new Error(busySearching)
    const connected = this.#chain.then(() => {
      if (this.#abort) throw new Error(busySearching)
      return this.#connect(throwOnError)
    })
    // The chain swallows the failure so that the next start still runs; the caller gets the
    // promise that can reject.
    this.#chain = connected.catch(() => {})
    return connected
  }

  async #connect(throwOnError: boolean): Promise<ScaleStatus> {
    if (this.#ended) throw new Error('Conexão interrompida.')
    this.stop()
    // Must be read after stop, which raises it. From epoch 4, stop makes 5 and this connection
    // carries 5; a copy taken earlier would be outdated at once.
    const epoch = this.#epoch
    const config = this.context.getConfig()
    this.#lastError = ''
    if (!config.enabled || config.mode !== 'serial') return this.emit()
    try {
      await this.#open(config, epoch)
    } catch (error) {
      // Somebody stopped or replaced this connection, so its failure is dropped, even with
      // throwOnError.
      if (epoch !== this.#epoch) return this.status()
      this.#forgetPort()
      this.#lastError = messageOf(error)
      this.invalid('disconnected')
      this.emit()
      // A scale that is switched on a minute later is there by itself, whoever asked for it.
      this.#scheduleReconnect(epoch)
      if (throwOnError) throw error
      return this.status()
    }
    return epoch === this.#epoch ? this.emit() : this.status()
  }

  async #open(config: ScaleConfig, epoch: number): Promise<void> {
    const serial = this.context.getSerial()
    if (!serial) throw new Error('Componente serial indisponível nesta instalação.')
    if (!config.path) throw new Error('Conecte a balança por USB ou serial e use Detectar e conectar.')
    // Where the ports cannot be listed, the one that is configured is as good as ever.
    const path = config.serialNumber ? identityPort(await serial.list().catch(() => []), config) : config.path
    // Another stop or start may have happened during the wait, so the epoch is compared after each
    // await before anything is saved or opened.
    if (epoch !== this.#epoch) return
    if (this.context.excludedPorts?.().some(taken => samePath(taken, path)))
      throw new Error('Esta porta está configurada para a impressora. Escolha a porta exclusiva da balança.')
    if (path !== config.path) this.context.saveConfig({ scale_serial_port: path })
    await this.#closing
    if (epoch !== this.#epoch) return

    const { baudRate, dataBits, stopBits, parity } = config
    const port = serial.create({ path, baudRate, dataBits, stopBits, parity })
    // Stored before it is opened, so that a stop in the meantime finds the port and closes it.
    this.#port = port
    // Both halves are needed: a stop changes the epoch, while a lost port only clears #port and
    // leaves the epoch as it was.
    const current = () => epoch === this.#epoch && this.#port === port
    this.#listen(port, { ...config, path }, current)
    await this.#opened(port, current)
    if (!current()) return
    this.invalid()
    // The timer has been running since #listen. Starting it over gives the scale its full time
    // after a slow opening, and also revives a timer that already fired while the port was closed.
    this.#stale!.refresh()
    if (config.readMode !== 'polling' || !commandBytes(config.commandHex)) return
    this.request()
    this.#poll = setInterval(() => this.request(), config.pollMs)
  }

  #listen(port: SerialPort, config: ScaleConfig, current: () => boolean): void {
    // New for each connection, so that half a frame from the last one can't be joined to the first
    // bytes of this one.
    const frames = new FrameDecoder()
    const tracker = new WeightTracker()
    this.#stale = setTimeout(() => {
      if (!current() || !port.isOpen) return
      tracker.forget()
      this.invalid('stale')
      this.emit()
    }, silenceMs(config.pollMs))

    // Reached by the "close" event and again after an error's safeClose. Whichever comes first
    // clears #port, which makes the other do nothing, so one loss schedules one reconnect.
    const lost = () => {
      if (!current()) return
      this.#port = null
      clearInterval(this.#poll)
      clearTimeout(this.#stale)
      this.invalid('disconnected')
      this.emit()
      this.#scheduleReconnect(this.#epoch)
    }

    port.on('data', bytes => {
      if (!current()) return
      for (const frame of frames.push(bytes)) {
        const reading = tracker.ingest(decodeFrame(frame, config), config)
        // Frames that give no reading don't refresh the silence timer: a port that sends only
        // noise goes stale like a mute one.
        if (!reading) continue
        this.#lastError = ''
        this.#lastReading = reading
        this.context.onWeight(reading)
        this.emit()
        this.#stale?.refresh()
      }
    })
    port.on('error', error => {
      if (!current()) return
      this.#fail(port, error)
      safeClose(port).then(lost)
    })
    port.on('close', lost)
  }

  #fail({ path }: SerialPort, error: unknown): void {
    this.#lastError = scaleError(path, error)
    this.invalid('error')
    this.emit()
  }

  #opened(port: SerialPort, current: () => boolean): Promise<void> {
    return new Promise((resolve, reject) => {
      let waiting = true
      const settle = (error?: Error) => {
        // The open, the time limit and a cancellation compete, and the first one decides.
        if (!waiting) return
        waiting = false
        clearTimeout(limit)
        this.#openCancel = null
        if (error) reject(error)
        else resolve()
      }
      const limit = setTimeout(() => {
        settle(
          new Error(
            'A porta não respondeu à abertura. Confira cabo, driver e se outro programa está usando a balança.',
          ),
        )
      }, openLimitMs)
      this.#openCancel = () => settle(new Error('Conexão interrompida.'))
      port.open().then(
        () => {
          // An open that succeeds after the limit or a stop has no user left, and its port would
          // stay taken if it weren't closed here.
          if (waiting && current()) settle()
          else safeClose(port)
        },
        error => settle(new Error(scaleError(port.path, error))),
      )
    })
  }

  #scheduleReconnect(epoch: number): void {
    clearTimeout(this.#reconnect)
    // A failed attempt schedules the next one from #connect, so this repeats every four seconds
    // until one succeeds or a stop clears the timer. During a search it is skipped, as detect
    // starts the connection itself.
    this.#reconnect = setTimeout(() => {
      if (epoch === this.#epoch && !this.#abort) this.start().catch(() => {})
    }, reconnectMs)
  }

  /** Asks a scale that speaks only when it is asked. */
  request(): ScaleStatus {
    const { readMode, commandHex } = this.context.getConfig()
    const port = this.#port
    const command = readMode === 'polling' ? commandBytes(commandHex) : null
    if (port?.isOpen && command)
      port.write(command).catch(error => {
        // The port stays open after a failed write, so the next poll tries again.
        if (this.#port === port) this.#fail(port, error)
      })
    return this.status()
  }

  cancelDetection(): ScaleStatus {
    // Only signals the search. The status still says that it is detecting until detect has ended.
    this.#abort?.abort()
    return this.status()
  }

  /** Looks for a scale at all ports, keeps what it found and connects it. */
  async detect({ preferredPath = '', profile = 'auto', autoAdd = false }: DetectRequest = {}): Promise<Detected> {
    if (this.#abort) throw new Error('A detecção já está em andamento.')
    const serial = this.context.getSerial()
    if (!serial) throw new Error('Componente serial indisponível.')
    // Names that aren't a profile's own key, and "generic", are searched for as "auto".
    const wanted = Object.hasOwn(scaleProfiles, profile) && profile !== 'generic' ? profile : 'auto'
    const abort = new AbortController()
    this.#abort = abort
    this.#detectionError = ''
    let found: Found | null = null
    try {
      this.stop()
      await this.#closing
      found = await searchScale(serial, {
        config: this.context.getConfig(),
        profile: wanted,
        excluded: this.context.excludedPorts?.() ?? [],
        preferredPath,
        signal: abort.signal,
        onProgress: progress => {
          this.#progress = progress
          this.emit()
        },
      })
      // Saved before start, because #connect reads the configuration again. The search must be
      // ended before it too, or start would refuse.
      this.context.saveConfig({ ...found.settings, scale_auto_add: autoAdd ? '1' : '0' })
      this.#endSearch()
      const status = await this.start({ throwOnError: true })
      return {
        ...status,
        detected: true,
        protocol: found.protocol,
        message: `Balança reconhecida em ${found.path}. Confira se o peso mostrado coincide com o visor.`,
      }
    } catch (error) {
      this.#detectionError = messageOf(error)
      throw error
    } finally {
      // While start was awaited, another detection may have begun; its controller and progress
      // must not be cleared.
      if (this.#abort === abort) this.#endSearch()
      if (!this.#ended) {
        // Nothing was found, so the scale configured before is connected again. A scale that was
        // found but failed to open already has its reconnect scheduled.
        if (!found) this.start().catch(() => {})
        this.emit()
      }
    }
  }

  #endSearch(): void {
    this.#abort = null
    this.#progress = null
  }
}

const scaleError = (path: string, error: unknown): string => serialPortFriendlyError(error, `porta ${path} da balança`)
