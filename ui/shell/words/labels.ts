/** The words for a stored code. Own keys only: a code that came from outside may be "constructor". */
export function labelOf(labels: Record<string, string>, code: string): string | undefined {
  return Object.hasOwn(labels, code) ? labels[code] : undefined
}
