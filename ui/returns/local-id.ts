/** What identifies a return however often it is sent. The page may be opened where the browser makes no such ids. */
export const newLocalId = (): string =>
  crypto.randomUUID?.() ??
  `local-${Date.now()}-${[...crypto.getRandomValues(new Uint8Array(8))].map(byte => byte.toString(16).padStart(2, '0')).join('')}`
