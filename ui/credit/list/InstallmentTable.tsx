import { Ellipsis, LoaderCircle } from 'lucide-react'
import type { ReactNode } from 'react'
import type { CreditSummaryRow } from '../../../main/credit/summary/types'
import { phoneText } from '../../customers/list/figures'
import { Button } from '../../shell/kit/buttons/Button'
import { type MenuItem, PopupMenu } from '../../shell/kit/choices/PopupMenu'
import { moneyText } from '../../shell/kit/fields/money-text'
import { type Column, Table } from '../../shell/kit/lists/Table'
import { formatIsoDate } from '../../shell/words/dates'
import { balanceOf } from '../dialogs/use-debt'
import { balanceFacts, customerOf, debtFacts, interestOf, isOver, kindOf, placeOf, stateOf } from './installment'
import type { CreditList } from './use-credit-list'

const columns: Column<CreditSummaryRow>[] = [
  {
    key: 'customer',
    label: 'Cliente',
    like: 'Um cliente com o seu nome',
    cell: row => (
      <span className="two">
        <span title={customerOf(row)}>{customerOf(row)}</span>
        <small className="quiet">{phoneText(row) || 'Sem WhatsApp'}</small>
      </span>
    ),
  },
  {
    key: 'debt',
    label: 'Venda / parcela',
    like: 'V202601010000000001',
    cell: row => {
      const kind = kindOf(row)
      return (
        <span className="two" title={debtFacts(row)}>
          <span>{row.sale_number}</span>
          <small className="quiet">
            {kind && <b>{kind} </b>}
            {placeOf(row)} • {interestOf(row)}
          </small>
        </span>
      )
    },
  },
  {
    key: 'due',
    label: 'Vencimento',
    like: '00/00/0000',
    cell: row => {
      const { text, look } = stateOf(row)
      return (
        <span className="two">
          {formatIsoDate(row.due_date)}
          <small className={look}>{text}</small>
        </span>
      )
    },
  },
  {
    key: 'balance',
    label: 'Saldo',
    number: true,
    like: '000,00',
    cell: row => {
      const late = row.late_interest_amount > 0
      return (
        <span className="two" title={balanceFacts(row).join(' • ')}>
          {isOver(row) ? <span className="quiet">{moneyText(row.amount)}</span> : <b>{moneyText(balanceOf(row))}</b>}
          {late ? (
            <small className="loss">+ {moneyText(row.late_interest_amount)} juros</small>
          ) : (
            row.paid_amount > 0 && !isOver(row) && <small className="quiet">de {moneyText(row.amount)}</small>
          )}
        </span>
      )
    },
  },
]

/** A line for each installment, the most urgent first; money for it is one press away, all else two. */
export function InstallmentTable({
  list,
  chosen,
  onChoose,
  onReceive,
  actionsOf,
  working,
  empty,
}: {
  list: CreditList
  /** The installment whose customer stands beside the list. */
  chosen: number
  onChoose(row: CreditSummaryRow): void
  onReceive(row: CreditSummaryRow): void
  actionsOf(row: CreditSummaryRow): readonly MenuItem[]
  /** The debt for which a paper or a charge is on its way. */
  working: number
  empty: ReactNode
}) {
  return (
    <div className="rows fixed installments" aria-busy={list.busy || undefined}>
      <Table
        columns={[
          ...columns,
          {
            key: 'actions',
            label: '',
            like: 'Receber',
            cell: row => (
              <span className="row-actions" aria-busy={working === row.credit_sale_id || undefined}>
                {!isOver(row) && (
                  <Button look="ghost" title="Receber total ou parcial" onClick={() => onReceive(row)}>
                    Receber
                  </Button>
                )}
                <PopupMenu
                  icon={working === row.credit_sale_id ? LoaderCircle : Ellipsis}
                  label={`Mais para a parcela de ${customerOf(row)}`}
                  items={actionsOf(row)}
                />
              </span>
            ),
          },
        ]}
        rows={list.shown}
        rowKey={row => row.installment_id}
        rowName={row => `parcela de ${customerOf(row)}`}
        allName="Selecionar todas as parcelas visíveis"
        current={chosen}
        onRest={onChoose}
        onOpen={row => !isOver(row) && onReceive(row)}
        selected={list.selected}
        onSelect={keys => list.select(keys as Set<number>)}
        empty={empty}
      />
    </div>
  )
}
