import { state } from './state'

/** Tells the page that something changed; dropped when there is no window to hear it. */
export function push(channel: string, record: unknown = {}): void {
  const window = state.mainWindow
  if (window && !window.destroyed()) window.send(channel, record)
}
