import { textOf } from '../../../../common/fields'
import { digitsOf } from '../../../../common/text'
import { Button } from '../../../shell/kit/buttons/Button'
import { shareQuote } from './save'
import { type QuoteShare, useQuotes } from './state'

type Share = { channel: QuoteShare; label: string; more?: { width: number } }

const shares: Share[] = [
  { channel: 'quotes:preview', label: 'Visualizar' },
  { channel: 'quotes:pdf', label: 'Baixar PDF' },
  { channel: 'quotes:print', label: 'Imprimir 80 mm', more: { width: 80 } },
  { channel: 'quotes:print', label: 'Imprimir 50 mm', more: { width: 50 } },
  { channel: 'quotes:whatsapp', label: 'WhatsApp' },
  { channel: 'quotes:email', label: 'E-mail' },
]

/** Ways to hand a saved quote over. */
export function ShareActions({ phone, email }: { phone: unknown; email: unknown }) {
  const busy = useQuotes(state => state.busy)
  const lacks: Partial<Record<QuoteShare, boolean>> = {
    'quotes:whatsapp': !digitsOf(phone),
    'quotes:email': !textOf(email),
  }
  return (
    <section className="quote-share" aria-label="Compartilhar o orçamento salvo">
      <small className="quiet">Compartilhar o orçamento salvo — ainda não é venda</small>
      {shares.map(({ channel, label, more }) => (
        <Button key={label} disabled={busy !== '' || lacks[channel]} onClick={() => shareQuote(channel, more)}>
          {label}
        </Button>
      ))}
    </section>
  )
}
