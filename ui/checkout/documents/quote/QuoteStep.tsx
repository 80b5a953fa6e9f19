import './quote.css'
import { CircleCheck, Hourglass, LoaderCircle, type LucideIcon, Save } from 'lucide-react'
import { textOf } from '../../../../common/fields'
import { currency } from '../../../../common/money'
import { usePos } from '../../../pos/state'
import { useFigures } from '../../../pos/use-figures'
import { Button } from '../../../shell/kit/buttons/Button'
import { MenuEntry } from '../../../shell/kit/choices/MenuEntry'
import { Field } from '../../../shell/kit/fields/Field'
import { leadToNextField } from '../../../shell/kit/fields/next-field'
import { Figure } from '../../../shell/kit/figures/Figure'
import { Head } from '../../../shell/kit/figures/Head'
import { formatDate } from '../../../shell/words/dates'
import { quoteItems, quoteTotal } from './items'
import { ShareActions } from './ShareActions'
import { chooseQuoteCustomer, saveQuoteFromCart } from './save'
import { type QuoteKind, type QuotesState, setQuotes, useQuotes } from './state'

const ways: { kind: QuoteKind; icon: LucideIcon; label: string; small: string }[] = [
  { kind: 'draft', icon: Save, label: 'Salvar rascunho', small: 'Continuar editando depois' },
  { kind: 'wait', icon: Hourglass, label: 'Aguardar aprovação', small: 'Salvar sem vender ou baixar estoque' },
  { kind: 'pay', icon: CircleCheck, label: 'Concluir orçamento', small: 'Escolher pagamento e finalizar venda' },
]

/** The sale as a proposal. */
export function QuoteStep() {
  const { form, busy, saved } = useQuotes()
  const { cart, customer } = usePos(state => state.draft)
  const total = quoteTotal(useFigures())
  const edit = (change: Partial<QuotesState['form']>) => setQuotes({ form: { ...form, ...change } })
  const figures = [
    ['ITENS', quoteItems(cart).length],
    ['CLIENTE', textOf(customer.name) || 'Não selecionado'],
    ['VALOR', currency(total)],
    ['VALIDADE', formatDate(form.validUntil)],
  ] as const
  return (
    <div className="payment quote-step">
      <section>
        <Head
          above="ORÇAMENTO DIRETO DO CHECKOUT"
          title={saved ? `${saved.quote_number} salvo` : 'Escolha o que acontece agora'}
          below="Salvar ou aguardar pagamento não baixa estoque e não lança dinheiro no caixa. A movimentação acontece apenas depois que a venda for concluída."
        />
      </section>
      <div className="figures">
        {figures.map(([name, value]) => (
          <Figure key={name} name={name}>
            {value}
          </Figure>
        ))}
      </div>
      {!textOf(customer.name) && (
        <Button onClick={chooseQuoteCustomer} title="Obrigatório para localizar e acompanhar depois">
          Selecionar ou cadastrar cliente
        </Button>
      )}
      <fieldset className="fields" aria-label="Dados do orçamento" onKeyDown={leadToNextField}>
        <Field label="Título do orçamento">
          <input
            className="input"
            placeholder="Ex.: Orçamento de produtos"
            value={form.title}
            onChange={event => edit({ title: event.target.value })}
          />
        </Field>
        <Field label="Válido até">
          <input
            className="input"
            type="date"
            value={form.validUntil}
            onChange={event => edit({ validUntil: event.target.value })}
          />
        </Field>
        <Field label="Observações para o cliente" full>
          <textarea
            className="input"
            rows={3}
            placeholder="Prazo, entrega, condições ou observações da negociação"
            value={form.notes}
            onChange={event => edit({ notes: event.target.value })}
          />
        </Field>
      </fieldset>
      <div className="menu">
        {ways.map(({ kind, icon, label, small }) => (
          <MenuEntry
            key={kind}
            icon={busy === kind ? LoaderCircle : icon}
            small={small}
            disabled={busy !== ''}
            aria-busy={busy === kind || undefined}
            onClick={() => saveQuoteFromCart(kind)}
          >
            {label}
          </MenuEntry>
        ))}
      </div>
      {saved && <ShareActions phone={customer.phone} email={customer.email} />}
    </div>
  )
}
