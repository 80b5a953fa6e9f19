import { parsed } from '../../common/json'

/** A list however it was stored: as a list, as JSON, or as typed with ",", ";", "|" or line breaks between. */
export function parseListValue(value: unknown): string[] {
  if (Array.isArray(value)) return value.map(String)
  if (typeof value !== 'string') return []
  const text = value.trim()
  const list = text.startsWith('[') ? parsed(text) : null
  if (Array.isArray(list)) return list.map(String)
  return text
    .split(/[,;|\r\n]+/)
    .map(piece => piece.trim())
    .filter(Boolean)
}
