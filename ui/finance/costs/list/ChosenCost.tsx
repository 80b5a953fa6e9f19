import { Trash2, X } from 'lucide-react'
import type { CostListRow } from '../../../../common/finance/cost'
import { IconButton } from '../../../shell/kit/buttons/IconButton'
import { Keys } from '../../../shell/kit/buttons/Keys'
import { Head } from '../../../shell/kit/figures/Head'
import { Line } from '../../../shell/kit/figures/Line'
import { formatIsoDate } from '../../../shell/words/dates'
import { categoryOf, impactFacts, kindLabel, nameOf, paymentFacts, typeFacts } from '../words'

/** One entry with all that is known of it. */
export function ChosenCost({ entry, onRemove, onClose }: { entry: CostListRow; onRemove(): void; onClose(): void }) {
  const line = (name: string, [main, small]: readonly [string, string]) => (
    <Line name={name}>
      <span className="two">
        {main}
        <small>{small}</small>
      </span>
    </Line>
  )
  return (
    <section className="aside" aria-label="Lançamento escolhido">
      <Head
        above={`${kindLabel(entry.kind)} • ${formatIsoDate(entry.entry_date)}`}
        title={nameOf(entry)}
        below={categoryOf(entry)}
      >
        <IconButton icon={X} label="Voltar ao resumo" onClick={onClose} />
      </Head>
      <dl className="bill">
        {line('Tipo', typeFacts(entry))}
        {line('Pagamento', paymentFacts(entry))}
        {line('Impacto', impactFacts(entry))}
        {entry.stock_products && <Line name="Estoque">{entry.stock_products}</Line>}
        {entry.notes && <Line name="Observações">{entry.notes}</Line>}
      </dl>
      <Keys
        label="Este lançamento"
        keys={[{ id: 'remove', label: 'Excluir', icon: Trash2, shortcut: 'Delete' }]}
        onPress={onRemove}
      />
    </section>
  )
}
