import type { Line } from '../program/line'
import type { Bystander } from './bystander'
import { heading, note, time } from './figures'

const keys = (from: number, many: number) => Array.from({ length: many }, (_, at) => String(from + at))

/** Labels for goods that have just arrived: what the studio shows after each change, and the longest batch of all. */
export async function measureShelfLabels(line: Line, other: Bystander): Promise<void> {
  heading('Labels for the shelves')
  note({
    name: 'labels:preview, 500 products',
    ms: await time(20, run => line.invoke('labels:preview', { ids: keys(1 + run * 500, 500) })),
    limit: { ms: 200 },
  })
  const printed = line.invoke('labels:print', {
    ...{ ids: keys(1, 2000), copies: 5, printerName: 'Cozinha (teste)' },
    ...{ mode: 'sheet', columns: 5, rows: 13, widthMm: 38, heightMm: 21 },
  })
  note({
    name: 'Longest wait of a request beside 10,000 labels',
    ms: await other.longestWait(printed),
    limit: { ms: 50 },
  })
  await printed
}
