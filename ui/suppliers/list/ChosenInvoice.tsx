/*
 * Shows one invoice from the list beside it, in two stages. The head is drawn at once from the
 * list's row, while the lines and the extra amounts wait for the detail, which is requested by the
 * row's id. The keys at the foot hand saving and removing back to the parent, so nothing is
 * changed from here.
 */
import { FileDown, Trash2, X } from 'lucide-react'
import { numberOf } from '../../../common/fields'
import type { StoredInvoiceDetail, StoredInvoiceRow } from '../../../main/invoices/archive/types'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { type KeyChoice, Keys } from '../../shell/kit/buttons/Keys'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { RequestFailed } from '../../shell/kit/lists/RequestFailed'
import { useRequest } from '../../shell/request'
import { formatQuantity3 } from '../../shell/words/formats'
import { documentOf, isManual, issuedOn, numberText, originOf, senderOf } from '../invoice/facts'
import { useReloadOn } from './use-reload-on'

/** The invoice that was pressed in the list, as its paper: what came, and what it cost. */
export function ChosenInvoice({
  invoice,
  onClose,
  onSave,
  onRemove,
}: {
  invoice: StoredInvoiceRow
  onClose(): void
  onSave(): void
  /**
   * Left out when removing isn't offered: the key and its Delete shortcut then go too.
   */
  onRemove?(): void
}) {
  // A failed request replaces the lines only while there is no data. If an answer is already
  // there, it stays on view despite the error.
  const { data, error, reload } = useRequest('fiscal:purchase:detail', { id: invoice.id })
  useReloadOn(invoice, reload)
  // A condition that fails leaves false in the list, which is filtered out before Keys gets it. An
  // invoice entered by hand has no XML to save. onPress treats every id but 'save' as removal, so
  // a third key would need its own branch there.
  const keys: (KeyChoice | false)[] = [
    !isManual(invoice) && { id: 'save', label: 'Salvar XML', icon: FileDown },
    !!onRemove && {
      id: 'remove',
      label: 'Excluir',
      icon: Trash2,
      shortcut: 'Delete',
      title: 'Excluir, estornar estoque e liberar nova importação',
    },
  ]
  return (
    <section className="aside" aria-label="Nota escolhida">
      <Head
        above={`${numberText(invoice)} • ${issuedOn(invoice)}`}
        title={senderOf(invoice)}
        below={[documentOf(invoice), originOf(data?.invoice ?? invoice)].filter(Boolean).join(' • ')}
      >
        <IconButton icon={X} label="Voltar ao resumo" onClick={onClose} />
      </Head>
      {error && !data ? (
        <RequestFailed error={error} onRetry={reload} />
      ) : (
        <div className="roll short-lines">
          <ol aria-label="Itens da nota" aria-busy={!data || undefined}>
            {data?.items.map(item => (
              <li key={item.id} className="line">
                <b>{formatQuantity3(item.quantity)}</b>
                <span className="two">
                  {item.product_name ?? item.description}
                  <small>
                    {moneyText(item.unit_cost, 4)}
                    {item.product_name === null && ' • sem vínculo'}
                  </small>
                </span>
                <b>{moneyText(item.total)}</b>
              </li>
            ))}
          </ol>
        </div>
      )}
      <Besides of={data} />
      <Keys
        label="Esta nota"
        keys={keys.filter(key => key !== false)}
        onPress={id => (id === 'save' ? onSave() : onRemove?.())}
      />
    </section>
  )
}

const amounts = [
  ['freight', 'Frete'],
  ['taxes', 'Impostos'],
  ['discount', 'Desconto'],
] as const

/** What is paid besides the goods. The lines of a supplier's file hold their share of it, typed ones don't. */
function Besides({ of: detail }: { of: StoredInvoiceDetail | undefined }) {
  // An amount of 0 gets no row.
  const found = amounts.filter(([column]) => numberOf(detail?.invoice[column]))
  const lines = detail?.items.reduce((sum, { total }) => sum + total, 0) ?? 0
  // Decides the wording by comparing sums. With goods of 100 and freight of 10, lines that add up
  // to the invoice's 110 already hold the freight, so it reads "Frete nas linhas"; lines that add
  // up to 100 don't, so it reads "Frete". The margin of 0.02 absorbs cents lost when shares are
  // rounded per line.
  const included = Math.abs(lines - (detail?.invoice.total ?? 0)) < 0.02
  return (
    <dl className="sums">
      {found.map(([column, name]) => (
        <div key={column}>
          <dt>{included ? `${name} nas linhas` : name}</dt>
          <dd>{moneyText(detail?.invoice[column])}</dd>
        </div>
      ))}
    </dl>
  )
}
