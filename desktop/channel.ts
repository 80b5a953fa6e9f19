/** What a page reads when its request fails: only the message crosses, never a code or a stack. */
export function failureText(channel: string, failure: unknown): string {
  const message = failure instanceof Error ? failure.message : String(failure)
  return `Error invoking remote method '${channel}': Error: ${message}`
}

/** A value as it arrives on the other side of the channel: JSON, and nothing stays nothing. */
export function crossed(value: unknown): unknown {
  const text = JSON.stringify(value)
  return text === undefined ? undefined : JSON.parse(text)
}
