/** A list however it was stored: as a list, as JSON, or as typed with ",", ";", "|" or line breaks between. */
export function parseListValue(value: unknown): string[] {
  if (Array.isArray(value)) return value.map(String)
  if (typeof value !== 'string') return []
  const text = value.trim()
  if (text.startsWith('[')) {
    try {
      const list: unknown = JSON.parse(text)
      if (Array.isArray(list)) return list.map(String)
    } catch {
      // A typed text that only begins like one.
    }
  }
  return text
    .split(/[,;|\r\n]+/)
    .map(piece => piece.trim())
    .filter(Boolean)
}
