/*
 * Shows beside the list one container balance that a customer still has open: what is left, the
 * deadline and the deposit. It only displays and leads on to the customer; giving the container
 * back is started by the next step that stands under this panel. Two facts about the row steer the
 * wording: whether its product is unavailable, and whether the deposit is still unpaid.
 */
import { ContactRound, X } from 'lucide-react'
import { useNavigate } from 'react-router'
import type { ListedReturnable } from '../../../main/returns/containers/list'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { Keys } from '../../shell/kit/buttons/Keys'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { useScreenOpen } from '../../shell/layout/shell'
import { formatQuantity3 } from '../../shell/words/formats'
import { depositOf, isUnpaid, saleText } from '../list/columns'
import { dueText } from '../list/returns'

/** Containers that one customer still has. */
export function ChosenContainer({ row, onClose }: { row: ListedReturnable; onClose(): void }) {
  const navigate = useNavigate()
  // The customer key is drawn only where this is truthy, because pressing it leads into that same
  // screen with the customer's id as `detail`.
  const customers = useScreenOpen('/clientes')
  // When this holds, the hint no longer counts what came back but says that closing moves no
  // stock. The balance itself is shown in both cases.
  const gone = row.product_unavailable === 1
  // The balance is taken from the row and not worked out here from expected less returned.
  const left = `${formatQuantity3(row.quantity_remaining)} ${row.unit}`
  return (
    <section className="aside" aria-label="Vasilhame escolhido">
      <Head
        above={saleText(row).toUpperCase()}
        title={row.return_product_name}
        below={`Gerado por ${row.source_product_name}`}
      >
        <IconButton icon={X} label="Voltar ao resumo" onClick={onClose} />
      </Head>
      <dl className="bill">
        <Line name="Cliente">{row.customer_name}</Line>
        <Line
          name="SALDO"
          hint={
            gone
              ? 'Produto excluído • encerrar sem movimentar estoque'
              : `${formatQuantity3(row.quantity_returned)} devolvido(s) de ${formatQuantity3(row.quantity_expected)} ${row.unit}`
          }
          strong
        >
          {left}
        </Line>
        <Line name="Prazo">
          <span className={row.overdue ? 'loss' : undefined}>{dueText(row)}</span>
        </Line>
        <Line
          name={isUnpaid(row) ? 'A DEVOLVER OU ACERTAR' : 'DEPÓSITO PAGO'}
          hint={isUnpaid(row) ? 'Não cobrado na venda' : 'Reembolso financeiro separado da devolução física'}
          strong
        >
          {moneyText(depositOf(row))}
        </Line>
      </dl>
      {customers && (
        <Keys
          label="Este vasilhame"
          keys={[{ id: 'customer', label: 'Cliente', icon: ContactRound }]}
          onPress={() => navigate(`/clientes?detail=${row.customer_id}`)}
        />
      )}
    </section>
  )
}
