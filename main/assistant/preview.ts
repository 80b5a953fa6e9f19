/*
 * Makes the data of an answer small enough to send: members whose names match the secret pattern
 * are dropped, long texts and lists are cut, and deep nesting gives way to a sentence.
 * previewForAssistant then measures the JSON and falls back in steps, from the full preview to
 * eight rows and then to a bare summary.
 */
import { isRecord, type JsonRecord } from '../../common/json'

/* What leaves the shop for an answer: never a secret, and no more than a conversation can hold. */

const mostRows = 40
const mostMembers = 65
const longestText = 1500
const deepest = 7
const mostBytes = 28_000

const secret =
  /password|passwd|token|secret|credential|certificate|private_key|pin(_|$)|pix.*(code|payload)|payment_url|pdf_path|file_path|image_url|base64/i

export function cleanForAssistant(value: unknown, depth = 0): unknown {
  if (depth > deepest) return '[Detalhes disponíveis no PDV]'
  if (typeof value === 'string') return value.slice(0, longestText)
  if (Array.isArray(value)) return value.slice(0, mostRows).map(entry => cleanForAssistant(entry, depth + 1))
  if (!isRecord(value)) return value
  // Secret names go first, so that they take none of the 65 places.
  return Object.fromEntries(
    Object.entries(value)
      .filter(([name]) => !secret.test(name))
      .slice(0, mostMembers)
      .map(([name, member]) => [name, cleanForAssistant(member, depth + 1)]),
  )
}

/**
 * Asks the raw value, because the cleaned one has been cut already: of 41 rows 40 are left, and
 * only the original tells that one is gone.
 */
function isCutShort(value: unknown): boolean {
  if (typeof value === 'string') return value.length > longestText
  if (Array.isArray(value)) return value.length > mostRows || value.some(isCutShort)
  return isRecord(value) && Object.values(value).some(isCutShort)
}

/**
 * Counts bytes, not characters: an accented letter takes two in UTF-8. For undefined,
 * JSON.stringify gives no text, which counts as 0.
 */
const bytesOf = (value: unknown): number => Buffer.byteLength(JSON.stringify(value) ?? '')

/** The data of one answer, small enough to be sent and shown; it says itself where something is missing. */
export function previewForAssistant(value: unknown): unknown {
  const cleaned = cleanForAssistant(value)
  const preview = isRecord(cleaned) && isCutShort(value) ? { ...cleaned, previewLimited: true } : cleaned
  if (bytesOf(preview) <= mostBytes) return preview
  const rows = isRecord(preview) && Array.isArray(preview.rows) ? preview.rows : null
  const shorter = rows ? { ...(preview as JsonRecord), rows: rows.slice(0, 8), previewLimited: true } : preview
  if (bytesOf(shorter) <= mostBytes) return shorter
  const whole = isRecord(value) ? value : {}
  const summary = cleanForAssistant(whole.summary ?? whole.totals ?? whole.customerSummary ?? {})
  return {
    previewLimited: true,
    summary: bytesOf(summary) <= mostBytes ? summary : {},
    message: 'Detalhes completos disponíveis no registro do PDV.',
  }
}
