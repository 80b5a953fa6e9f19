/**
 * What of a fiscal answer must not reach the page: the taxpayer's codes, the certificate with its password, and tokens.
 * Whether they are set up stands beside them in fields of their own.
 */
const secretName =
  /^(csc(_?(token|production|homologation))?|(production|homologation)_?csc|certificate_?base64|\w*(password|token|senha))$/i

/** The one filter of all that the page reads about fiscal documents: the same answer with its secrets emptied. */
export function withoutSecrets<Answer>(answer: Answer): Answer {
  const empty = (value: unknown): unknown => {
    if (Array.isArray(value)) return value.map(empty)
    if (typeof value !== 'object' || value === null) return value
    return Object.fromEntries(
      Object.entries(value).map(([name, entry]) => [
        name,
        secretName.test(name) && ['string', 'number'].includes(typeof entry) ? '' : empty(entry),
      ]),
    )
  }
  return empty(answer) as Answer
}
