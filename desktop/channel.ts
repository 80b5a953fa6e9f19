/** What a page reads when its request fails: only the message crosses, never a code or a stack. */
export function failureText(channel: string, failure: unknown): string {
  const message = failure instanceof Error ? failure.message : String(failure)
  return `Error invoking remote method '${channel}': Error: ${message}`
}

/**
 * A value that was written as JSON before, in another thread: it crosses as it is. Writing a year of sales anew would
 * keep every other request waiting.
 */
export class Written<Value> {
  constructor(readonly json: Uint8Array) {}

  value(): Value {
    return JSON.parse(new TextDecoder().decode(this.json))
  }
}

/** A value as it arrives on the other side of the channel: JSON, and nothing stays nothing. */
export function crossed(value: unknown): unknown {
  if (value instanceof Written) return value.value()
  const text = JSON.stringify(value)
  return text === undefined ? undefined : JSON.parse(text)
}
