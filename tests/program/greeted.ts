/** For a page before it begins: whoever runs the shop has seen the guide of their first day. */
export function alreadyGreeted(): void {
  try {
    for (let operator = 1; operator < 10; operator++)
      localStorage.setItem(`quorvo:first-run-tour:v1080:${operator}`, 'completed')
  } catch {
    // An empty page keeps nothing.
  }
}
