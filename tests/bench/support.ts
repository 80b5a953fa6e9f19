/*
 * Measures how soon a waiting support question shows on its page while the cloud doesn't answer.
 * The question is created only after the cloud was halted, and the page is then left and entered
 * five times.
 */
import type { ChildProcess } from 'node:child_process'
import type { Page } from 'playwright-core'
import { median, note } from './figures'

const ticket = { subject: 'A impressora parou', message: 'Nada sai desde as dez horas.' }

/** Whoever looks after a question finds it, though the cloud is silent. */
export async function measureSupport(page: Page, cloud: ChildProcess): Promise<void> {
  const waiting = page.getByText('OFFLINE-').first()
  const go = (path: string) =>
    page.evaluate(path => {
      location.hash = path
    }, path)
  // SIGSTOP freezes the process but leaves its connections open, so requests to it hang instead of
  // being refused at once.
  cloud.kill('SIGSTOP')
  try {
    await page.evaluate(ticket => window.quorvo!.invoke('support:ticket:create', ticket), ticket)
    const shown: number[] = []
    for (let round = 0; round < 5; round++) {
      await go('#/caixa')
      // Without this wait, the entry still standing from the last round could end the next timing
      // too early.
      await waiting.waitFor({ state: 'detached' })
      const begun = performance.now()
      await go('#/suporte')
      await waiting.waitFor()
      shown.push(performance.now() - begun)
    }
    note({ name: 'What waits for the support, the cloud silent', ms: median(shown), limit: { ms: 1000 } })
  } finally {
    // Also after a failure, since the caller owns this process and a halted one would stay silent
    // for whatever is measured next.
    cloud.kill('SIGCONT')
  }
}
