/** An address that may be opened or shown; empty for every other scheme and for one that carries a password. */
export function safeHttpUrl(text: unknown): string {
  try {
    const url = new URL(String(text ?? '').trim())
    const plain = ['http:', 'https:'].includes(url.protocol) && !url.username && !url.password
    return plain ? url.href : ''
  } catch {
    return ''
  }
}
