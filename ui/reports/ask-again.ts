type Marked = { mark?: string; unchanged?: true }

/**
 * Asks for what the screen shows already. When nothing changed, the last answer itself comes back: it was not sent again,
 * and nothing is drawn again.
 */
export async function askAgain<Answer extends Marked>(
  last: Answer | null,
  ask: (known: string) => Promise<Answer>,
): Promise<Answer> {
  const answer = await ask(last?.mark ?? '')
  return answer.unchanged && last ? last : answer
}
