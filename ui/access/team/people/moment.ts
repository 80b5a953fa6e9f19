/** "14/03/2026, 09:12:40": a stored moment on this computer's clock. */
export function moment(stored: string | null | undefined): string {
  const at = new Date(stored || Number.NaN)
  return Number.isNaN(at.getTime()) ? '—' : at.toLocaleString('pt-BR')
}
