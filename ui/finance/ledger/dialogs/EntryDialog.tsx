import type { LedgerDetail, LedgerEntry } from '../../../../common/finance/ledger'
import { NextStep } from '../../../shell/kit/buttons/NextStep'
import { Modal } from '../../../shell/kit/dialogs/Modal'
import { pressCorner } from '../../../shell/kit/dialogs/press-corner'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { Head } from '../../../shell/kit/figures/Head'
import { Line } from '../../../shell/kit/figures/Line'
import { Loading } from '../../../shell/kit/lists/Loading'
import { RequestFailed } from '../../../shell/kit/lists/RequestFailed'
import { useRequest } from '../../../shell/request'
import { formatDate, formatIsoDate } from '../../../shell/words/dates'
import { useLedgerChange } from '../changed'
import { balanceOf, entryName, isOpenEntry, partyName, payVerb, placeOf, stateOf } from '../entry'
import type { ShowLedgerDialog } from '../use-ledger-dialogs'
import { useLedgerRights } from '../use-ledger-rights'
import { EntryActions } from './entry/EntryActions'
import { Installments } from './entry/Installments'
import { LedgerTotals } from './entry/LedgerTotals'
import { Payments } from './entry/Payments'

export type EntryDialogProps = {
  id: number
  today: string
  show: ShowLedgerDialog
  onClose(): void
  onReopen?(entry: LedgerEntry): void
  onParty(entry: LedgerEntry): void
}

/** One entry whole: what it is, whose it is, what belongs to the same debt and what was paid of it. */
export function EntryDialog({ id, ...props }: EntryDialogProps) {
  const { data, error, reload } = useRequest('finance:detail', { id })
  useLedgerChange(reload)
  const { show, onClose } = props
  const entry = data?.account
  const may = useLedgerRights()
  return (
    <Modal
      title={`Detalhes da conta #${id}`}
      extraWide
      onKeyDown={pressCorner}
      className={data ? 'desk customer-detail' : 'customer-detail'}
      onClose={onClose}
      footer={
        entry && (
          <>
            <EntryActions entry={entry} {...props} />
            {isOpenEntry(entry) && may('pay') && (
              <NextStep shortcut="Ctrl+Enter" onClick={() => show({ kind: 'pay', entries: [entry] })}>
                {payVerb(entry.type)} esta conta {moneyText(balanceOf(entry))}
              </NextStep>
            )}
          </>
        )
      }
    >
      {data ? (
        <Entry detail={data} today={props.today} show={show} />
      ) : error ? (
        <RequestFailed error={error} onRetry={reload} />
      ) : (
        <Loading />
      )}
    </Modal>
  )
}

function Entry({ detail, today, show }: Pick<EntryDialogProps, 'today' | 'show'> & { detail: LedgerDetail }) {
  const { account: entry, customer, party } = detail
  const balance = balanceOf(entry)
  const { text, look } = stateOf(entry, today)
  const isLate = isOpenEntry(entry) && entry.due_date.slice(0, 10) < today
  return (
    <>
      <div className="work">
        <Head
          above="FINANCEIRO INTEGRADO"
          title={entryName(entry)}
          below={
            <>
              {partyName(entry)} · {entry.origin} · <span className={look}>{text}</span>
            </>
          }
        />
        <LedgerTotals
          label="Esta conta"
          of={{ total: entry.amount, paid: entry.paid_amount, remaining: balance, overdue: isLate ? balance : 0 }}
        />
        <Installments of={detail} today={today} onOpen={id => show({ kind: 'detail', id })} />
        <Payments of={detail} />
        {party && (
          <section>
            <Head title="Total do cliente / fornecedor" />
            <LedgerTotals label="Total do cliente / fornecedor" of={party} />
          </section>
        )}
      </div>
      <section className="aside" aria-label="Cadastro">
        {customer && <Customer of={customer} />}
        <Facts of={entry} />
      </section>
    </>
  )
}

const Customer = ({ of: customer }: { of: NonNullable<LedgerDetail['customer']> }) => {
  const facts: [string, string | null][] = [
    ['Cliente', customer.name],
    ['CPF / CNPJ', customer.document],
    ['Telefone', customer.phone],
    ['E-mail', customer.email],
    ['Endereço', customer.address],
  ]
  return (
    <>
      <Head title="Cadastro do cliente" />
      <FactLines of={facts.map(([name, value]) => [name, value || 'Não informado'])} />
    </>
  )
}

function Facts({ of: entry }: { of: LedgerEntry }) {
  const facts: [string, string][] = [
    ['Vencimento', formatIsoDate(entry.due_date)],
    ['Parcela', placeOf(entry)],
    ['Criada em', formatDate(entry.created_at)],
    ['Última alteração', formatDate(entry.updated_at)],
    ['Documento', entry.document_number || 'Não informado'],
    ['Categoria', entry.category || 'Não informada'],
    ['Forma de pagamento', entry.payment_method || 'Não informada'],
    ['Conta bancária', entry.bank_account || 'Não informada'],
  ]
  return <FactLines of={entry.note ? [...facts, ['Observações', entry.note]] : facts} />
}

const FactLines = ({ of: facts }: { of: readonly [string, string][] }) => (
  <dl className="bill facts">
    {facts.map(([name, value]) => (
      <Line key={name} name={name}>
        {value}
      </Line>
    ))}
  </dl>
)
