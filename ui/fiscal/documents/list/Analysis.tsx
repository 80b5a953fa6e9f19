/*
 * Turns the answer of an error analysis into a notice that can be closed, or into nothing while
 * there is no answer.
 */
import { X } from 'lucide-react'
import type { Fields } from '../../../../common/fields'
import { readableText } from '../../../../common/fiscal/readers'
import { isRecord } from '../../../../common/json'
import { IconButton } from '../../../shell/kit/buttons/IconButton'

/** What the cloud makes of the errors in the list: how many of each kind, and what helps. */
export function Analysis({ of: analysis, onClose }: { of: Fields | undefined; onClose(): void }) {
  if (!analysis) return null
  // Groups or actions of another shape become empty lists, so the notice still opens with its
  // summary alone.
  const groups = isRecord(analysis.groups) ? Object.entries(analysis.groups) : []
  // Each text is also its React key below, so the actions have to differ.
  const actions = Array.isArray(analysis.actions) ? analysis.actions.map(readableText) : []
  return (
    <section className="notice info fiscal-analysis" aria-label="Análise dos erros">
      <div>
        <b>{readableText(analysis.summary)}</b>
        <p>{groups.map(([name, count]) => `${name}: ${readableText(count)}`).join(' • ')}</p>
        {actions.map(action => (
          <p key={action}>{action}</p>
        ))}
      </div>
      <IconButton icon={X} label="Fechar análise" onClick={onClose} />
    </section>
  )
}
