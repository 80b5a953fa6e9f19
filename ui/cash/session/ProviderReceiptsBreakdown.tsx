import { currency } from '../../../common/money'
import type { ProviderFigures } from '../../../common/selling/cash'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Line } from '../../shell/kit/figures/Line'
import { labelOf } from '../../shell/words/labels'

const kindCaptions = { pix: 'PIX', debit_card: 'CARTÃO DE DÉBITO', credit_card: 'CARTÃO DE CRÉDITO' }
const manualNames = {
  debit_card: 'Cartão de débito',
  credit_card: 'Cartão de crédito',
  credit: 'Fiado / convênio',
}

/** Who brought the money. What came by hand is named by its way of paying. */
function providerReceiptLabel({ kind, key, label, methods }: ProviderFigures): string {
  if (kind === 'cash') return 'Dinheiro'
  if (kind !== 'pix' && (key === 'manual' || label?.toLowerCase() === 'pix manual'))
    return methods?.filter(Boolean).join(' / ') || (labelOf(manualNames, kind) ?? 'Outros')
  return label || 'Outro provedor'
}

/** What each provider brought, without those that brought nothing. */
export function ProviderReceiptsBreakdown({ entries }: { entries: readonly ProviderFigures[] | undefined }) {
  const received = Array.isArray(entries) ? entries.filter(({ gross }) => gross > 0) : []
  if (!received.length) return null
  return (
    <dl className="bill">
      {received.map(entry => (
        <Line
          key={`${entry.kind}:${entry.key}`}
          name={`${labelOf(kindCaptions, entry.kind) ?? 'RECEBIMENTO'} • ${providerReceiptLabel(entry)}`}
          hint={`${entry.saleCount} venda(s) • líquido ${currency(entry.net)}`}
        >
          {moneyText(entry.gross)}
        </Line>
      ))}
    </dl>
  )
}
