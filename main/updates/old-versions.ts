/** Removes what former updates left beside the running program. */
export function cleanupOldInstalledPdvVersions() {
  if (process.platform !== 'win32') return { ok: true, skipped: true, reason: 'not_windows' }
  // TODO(updates): updates know which versions lie beside this one and which of them are still needed.
  const warnings = ['A limpeza de versões antigas ainda não está disponível.']
  return { ok: false, removed: [], removedCount: 0, freedBytes: 0, warnings }
}
