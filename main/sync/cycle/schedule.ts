/** Asks for the background sync after a local change; called by every subsystem that stores something. */
export function scheduleOperationalSync(_reason: string, _delayMs = 120): void {
  // TODO(sync): nothing is sent to the cloud yet; the changes wait in the database.
}
