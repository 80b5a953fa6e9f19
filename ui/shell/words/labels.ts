/** The words for a stored code. Own keys only: a code that came from outside may be "constructor". */
export function labelOf<Label>(labels: Record<string, Label>, code: string): Label | undefined {
  return Object.hasOwn(labels, code) ? labels[code] : undefined
}
