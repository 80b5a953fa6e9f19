/*
 * Lists what was received per payment provider, with the gross amount as the figure and the number
 * of sales and the net amount as the hint. Entries without a positive gross are dropped first,
 * then a line is named by the caption of its payment kind and the label of who brought the money.
 */
import { currency } from '../../../common/money'
import type { ProviderFigures } from '../../../common/selling/cash'
import { asPaymentKind, type PaymentKind } from '../../../common/selling/payment-kinds'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Line } from '../../shell/kit/figures/Line'

const kindCaptions: Record<PaymentKind, string> = {
  cash: 'RECEBIMENTO',
  pix: 'PIX',
  debit_card: 'CARTÃO DE DÉBITO',
  credit_card: 'CARTÃO DE CRÉDITO',
  voucher: 'RECEBIMENTO',
  credit: 'RECEBIMENTO',
  custom: 'RECEBIMENTO',
}
/**
 * Cash and pix are left out because providerReceiptLabel never looks them up here: cash returns
 * earlier and pix skips the manual branch.
 */
const manualNames: Record<Exclude<PaymentKind, 'cash' | 'pix'>, string> = {
  debit_card: 'Cartão de débito',
  credit_card: 'Cartão de crédito',
  voucher: 'Outros',
  credit: 'Fiado / convênio',
  custom: 'Outros',
}

/** Who brought the money. What came by hand is named by its way of paying. */
function providerReceiptLabel({ key, label, methods, ...entry }: ProviderFigures): string {
  const kind = asPaymentKind(entry.kind)
  if (kind === 'cash') return 'Dinheiro'
  // A manual debit_card entry without methods reads "Cartão de débito"; with two methods, both
  // names are joined by a slash.
  if (kind !== 'pix' && (key === 'manual' || label?.toLowerCase() === 'pix manual'))
    return methods?.filter(Boolean).join(' / ') || manualNames[kind]
  return label || 'Outro provedor'
}

/** What each provider brought, without those that brought nothing. */
export function ProviderReceiptsBreakdown({ entries }: { entries: readonly ProviderFigures[] | undefined }) {
  // Anything that is not an array counts as empty, and then nothing is drawn.
  const received = Array.isArray(entries) ? entries.filter(({ gross }) => gross > 0) : []
  if (!received.length) return null
  return (
    <dl className="bill">
      {received.map(entry => (
        <Line
          key={`${entry.kind}:${entry.key}`}
          name={`${kindCaptions[asPaymentKind(entry.kind)]} • ${providerReceiptLabel(entry)}`}
          hint={`${entry.saleCount} venda(s) • líquido ${currency(entry.net)}`}
        >
          {moneyText(entry.gross)}
        </Line>
      ))}
    </dl>
  )
}
