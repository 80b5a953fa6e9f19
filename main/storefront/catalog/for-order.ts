import { messageOf } from '../../frame/failure'
import { mayHaveArrived } from '../../server/outcome'
import { syncStorefront } from './publish'

const aboutCatalog = /sincronizad|card[aá]pio|cat[aá]logo/i

/** Places an order of goods that the store may not know yet: then it is told of them, and the order goes once more. */
export async function withCurrentCatalog<Answer>(place: () => Promise<Answer>): Promise<Answer> {
  try {
    return await place()
  } catch (refusal) {
    if (mayHaveArrived(refusal) || !aboutCatalog.test(messageOf(refusal))) throw refusal
    let published = await syncStorefront()
    // It lacks what it has confirmed.
    if (published.ok && !published.count) published = await syncStorefront({ everything: true })
    if (published.skipped) throw refusal
    if (!published.ok) throw new Error(published.error || messageOf(refusal))
    return place()
  }
}
