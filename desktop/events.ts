import { EventEmitter } from 'node:events'

// biome-ignore lint/suspicious/noExplicitAny: each interface types its own events; this is only the list behind them
export type Listener = (...values: any[]) => void

/** The listener list behind every `on` of the layer. */
export class Events {
  readonly #emitter = new EventEmitter().setMaxListeners(0)

  on(event: string, listener: Listener): void {
    // "error" without a listener must not throw, as it would in a bare emitter.
    this.#emitter.on(`on ${event}`, listener)
  }

  emit(event: string, ...values: unknown[]): void {
    this.#emitter.emit(`on ${event}`, ...values)
  }

  /** Asks the listeners of an event that can be refused. True: nobody refused. */
  allowed(event: string, ...values: unknown[]): boolean {
    let refused = false
    this.emit(event, ...values, () => {
      refused = true
    })
    return !refused
  }
}
