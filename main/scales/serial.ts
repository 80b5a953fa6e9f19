import { state } from '../frame/state'

/** What the till knows of its scale. */
export const scaleStatusPayload = (extra: Record<string, unknown> = {}) => ({
  connected: false,
  status: 'disconnected',
  lastError: '',
  lastReading: null,
  serialAvailable: state.machine.serial() !== null,
  ...extra,
})

/** Connects the scale that the settings name, in place of the one before. */
export async function startScaleSerial(): Promise<void> {
  // TODO(scales): no scale can be connected yet.
}
