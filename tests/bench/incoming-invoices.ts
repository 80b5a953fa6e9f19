import type { Line } from '../program/line'
import type { Bystander } from './bystander'
import { heading, median, note } from './figures'

/** The cloud's tax office has a long invoice under every key that ends like this; half of its lines are unknown. */
const accessKey = `${'1'.repeat(40)}0300`

export async function measureIncomingInvoices(line: Line, other: Bystander): Promise<void> {
  heading('A supplier’s invoice of 300 lines, half of them unknown')
  const [times, waits]: [number[], number[]] = [[], []]
  for (let run = 0; run < 7; run++) {
    const begun = performance.now()
    const preview = line.invoke('fiscal:purchase:fetch-by-key', { accessKey })
    waits.push(await other.longestWait(preview))
    await preview
    times.push(performance.now() - begun)
  }
  note({ name: 'Opening it for review', ms: median(times), limit: { ms: 1000 } })
  note({ name: 'Longest wait of a request meanwhile', ms: median(waits), limit: { ms: 50 } })
}
