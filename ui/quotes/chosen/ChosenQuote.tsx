import {
  BadgeCheck,
  Copy,
  Ellipsis,
  FileDown,
  FileText,
  History,
  Hourglass,
  type LucideIcon,
  Mail,
  Pencil,
  Printer,
  Send,
  Trash2,
  X,
} from 'lucide-react'
import { isQuoteOver } from '../../../common/selling/quote-status'
import { vehicleTypeIcon } from '../../../modules/autoparts/ui/vehicle/words'
import { Icon } from '../../shell/kit/buttons/Icon'
import { type KeyChoice, Keys } from '../../shell/kit/buttons/Keys'
import { type MenuItem, PopupMenu } from '../../shell/kit/choices/PopupMenu'
import { confirmAction } from '../../shell/kit/dialogs/confirm-action'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { Tag } from '../../shell/kit/figures/Tag'
import { useShell } from '../../shell/layout/shell'
import { formatDate } from '../../shell/words/dates'
import { formatDocument, formatPhone, formatQuantity3 } from '../../shell/words/formats'
import { hasQuoteLapsed, quoteStatusText, quoteToneTypes } from '../../shell/words/sale/quotes'
import type { Quote } from '../editor/draft'
import type { Paper, QuoteActions } from '../use-quote-actions'
import { vehicleLines } from './vehicle'

const papers: { icon: LucideIcon; label: string; channel: Paper; more?: { width: number } }[] = [
  { icon: FileText, label: 'Visualizar', channel: 'quotes:preview' },
  { icon: FileDown, label: 'Baixar PDF', channel: 'quotes:pdf' },
  { icon: Printer, label: 'Imprimir 80 mm', channel: 'quotes:print', more: { width: 80 } },
  { icon: Printer, label: 'Imprimir 50 mm', channel: 'quotes:print', more: { width: 50 } },
]

/** The quote on paper: what a menu offers of it, beside the list and in the editor. */
export const paperItems = (actions: QuoteActions): MenuItem[] =>
  papers.map(({ icon, label, channel, more }) => ({
    icon,
    label,
    disabled: !!actions.busy,
    onPress: () => actions.handOver(channel, more),
  }))

/** The quote that was pressed in the list, like the sale that it may become. */
export function ChosenQuote({
  quote,
  actions,
  onEdit,
  onSend,
  onHistory,
}: {
  quote: Quote
  actions: QuoteActions
  onEdit(): void
  onSend(): void
  onHistory(): void
}) {
  const { vertical } = useShell('vertical')
  const busy = !!actions.busy
  const { status, sale_id, sale_cancelled, customer_document, customer_phone, customer_email } = quote
  const contact = [
    customer_document && formatDocument(customer_document),
    customer_phone && formatPhone(customer_phone),
    customer_email,
  ]
  const lapsed = hasQuoteLapsed(quote)
  const vehicle = vertical.autoparts ? quote.vehicleContext : null
  const press: Record<string, () => unknown> = {
    edit: onEdit,
    send: onSend,
    history: onHistory,
    awaiting_approval: () => actions.changeStatus('awaiting_approval'),
    approved: () => actions.changeStatus('approved'),
    // What happens to a sale is asked in a dialog of its own.
    cancelled: async () =>
      (sale_id || (await confirmAction('Cancelar este orçamento?'))) && actions.changeStatus('cancelled'),
  }
  const keys: KeyChoice[] = [
    { id: 'edit', label: 'Editar orçamento', icon: Pencil, disabled: busy },
    { id: 'send', label: 'Enviar ao cliente', icon: Send, disabled: busy },
    { id: 'history', label: 'Histórico', icon: History },
  ]
  // None of these makes a sale, asks for money or takes anything off the shelf.
  const steps: KeyChoice[] = [
    {
      id: 'awaiting_approval',
      label: 'Aguardar aprovação',
      icon: Hourglass,
      disabled: busy || status === 'awaiting_approval',
    },
    {
      id: 'approved',
      label: 'Aprovar',
      icon: BadgeCheck,
      disabled: busy || ['approved', 'pending_payment'].includes(status),
    },
    { id: 'cancelled', label: 'Cancelar', icon: X, disabled: busy },
  ]
  return (
    <section className="aside" aria-label="Orçamento escolhido">
      <Head
        above={[quote.quote_number, quote.title].join(' • ')}
        title={quote.customer_name || 'Cliente não informado'}
        below={contact.filter(Boolean).join(' • ') || 'Sem dados de contato'}
      >
        <PopupMenu
          icon={Ellipsis}
          label="Documento, e-mail, copiar e excluir"
          items={[
            ...paperItems(actions),
            {
              icon: Mail,
              label: 'E-mail',
              disabled: busy || !customer_email,
              onPress: () => actions.handOver('quotes:email'),
            },
            { icon: Copy, label: 'Duplicar', disabled: busy, onPress: actions.duplicate },
            { icon: Trash2, label: 'Excluir orçamento', disabled: busy, onPress: actions.remove },
          ]}
        />
      </Head>
      <p className="quote-state">
        <Tag type={quoteToneTypes[quote.status_tone]}>{quoteStatusText(status)}</Tag>
        <small className={lapsed || sale_cancelled ? 'loss' : 'quiet'}>
          {sale_id
            ? `Venda #${sale_id}${sale_cancelled ? ' cancelada' : ''}`
            : `${lapsed ? 'Venceu em' : 'Válido até'} ${formatDate(quote.valid_until)}`}
        </small>
      </p>
      {vehicle && <QuoteVehicle vehicle={vehicle} />}
      <div className="roll">
        <ol>
          {quote.items.map(item => (
            <li key={item.id}>
              <div className="line">
                <b>
                  {formatQuantity3(item.quantity)}
                  {item.unit !== 'UN' && <small> {item.unit.toLowerCase()}</small>}
                </b>
                <span className="two">
                  {item.description}
                  <small>
                    {moneyText(item.unitPrice)}
                    {item.listPrice - item.unitPrice > 0.009 && (
                      <>
                        {' '}
                        <s>{moneyText(item.listPrice)}</s>
                      </>
                    )}
                    {item.notes && ` • ${item.notes}`}
                  </small>
                </span>
                <b>{moneyText(item.lineTotal)}</b>
              </div>
            </li>
          ))}
        </ol>
      </div>
      {quote.discount + quote.additional > 0 && (
        <dl className="sums">
          <div>
            <dt>Subtotal</dt>
            <dd>{moneyText(quote.subtotal)}</dd>
          </div>
          {quote.discount > 0 && (
            <div>
              <dt>Desconto</dt>
              <dd>− {moneyText(quote.discount)}</dd>
            </div>
          )}
          {quote.additional > 0 && (
            <div>
              <dt>Frete</dt>
              <dd>+ {moneyText(quote.additional)}</dd>
            </div>
          )}
        </dl>
      )}
      <Keys
        label="O que fazer com o orçamento"
        keys={sale_id || isQuoteOver(status) ? keys : [...keys, ...steps]}
        onPress={id => press[id]?.()}
      />
    </section>
  )
}

function QuoteVehicle({ vehicle }: { vehicle: NonNullable<Quote['vehicleContext']> }) {
  const { name, details } = vehicleLines(vehicle)
  return (
    <p className="quote-vehicle">
      <Icon of={vehicleTypeIcon(vehicle.vehicle_type)} />
      <span className="two">
        {name}
        <small className="quiet">{details}</small>
      </span>
    </p>
  )
}
