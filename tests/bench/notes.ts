import type { Line } from '../program/line'
import { heading, note, time } from './figures'
import { size } from './goods'

/** What the fiscal centre asks again and again while it is open. */
export async function measureNotes(line: Line): Promise<void> {
  heading(`The queue of notes, ${size.waitingNotes} of them waiting`)
  note({ name: 'fiscal:queue', ms: await time(50, () => line.invoke('fiscal:queue', {})), limit: { ms: 50 } })
  note({ name: 'fiscal:status', ms: await time(50, () => line.invoke('fiscal:status')), limit: { ms: 10 } })
}
