/*
 * Shows the store credit totals and doubles as a quick filter for what is overdue or soon due.
 * Both the figures and the current filter belong to the list: totals are read from its last
 * result, and a press asks it for another status. Nothing is kept here, so the pressed state
 * follows the list wherever the filter was changed. The corner button hands over to onNew for a
 * debt without a sale.
 */
import type { Ref } from 'react'
import { currency } from '../../../common/money'
import type { CreditSummaryTotals } from '../../../main/credit/summary/types'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { MenuEntry } from '../../shell/kit/choices/MenuEntry'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import type { CreditList } from '../list/use-credit-list'

/**
 * The status is what the list is asked for; amount and count are names of fields in the totals.
 * The literal types let the compiler check those names, so a new entry needs two existing fields.
 */
const urgent = [
  { status: 'overdue', name: 'Vencido', amount: 'overdue', count: 'overdueCount' },
  { status: 'due_soon', name: 'Vence em breve', amount: 'dueSoon', count: 'dueSoonCount' },
] as const

/** As long as nobody is chosen: whom the shop asks for money, and what its store credit comes to. */
export function Overview({ list, corner, onNew }: { list: CreditList; corner: Ref<HTMLButtonElement>; onNew(): void }) {
  // Before the list has found something each total is undefined. Counts then show 0, and amounts
  // reach moneyText and currency as undefined, which both have to accept.
  const totals: Partial<CreditSummaryTotals> = list.found?.totals ?? {}
  const { status } = list.query
  // Pressing the active entry lifts the filter: with 'overdue' set, "Vencido" asks for 'all',
  // while "Vence em breve" switches straight to 'due_soon'.
  return (
    <>
      <section className="aside" aria-label="Resumo dos fiados">
        <Head
          above="PDV + FIADO / CONVÊNIO"
          title="Fiado sem caderninho e sem dinheiro perdido"
          below="Dívidas do PDV e importadas, pagamentos parciais, acordos, lembretes e recibos em uma única tela."
        />
        <fieldset className="menu" aria-label="Para cobrar">
          {urgent.map(({ status: asked, name, amount, count }) => (
            <MenuEntry
              key={asked}
              aria-pressed={status === asked}
              small={`${totals[count] ?? 0} parcela(s)`}
              amount={moneyText(totals[amount])}
              onClick={() => list.ask({ status: status === asked ? 'all' : asked })}
            >
              {name}
            </MenuEntry>
          ))}
        </fieldset>
        <dl className="bill">
          <Line name="Carnês em atraso" hint={`${totals.bookletOverdueCount ?? 0} parcela(s) para cobrar`}>
            {moneyText(totals.bookletOverdue)}
          </Line>
          <Line name="Recebido hoje" hint={`${totals.receivedTodayCount ?? 0} baixa(s) reconhecida(s) hoje`}>
            {moneyText(totals.receivedToday)}
          </Line>
          <Line
            name="Juros totais"
            hint={`Contratados ${currency(totals.interestContract)} • atraso ${currency(totals.lateInterest)}`}
          >
            {moneyText(totals.interest)}
          </Line>
          <Line name="Principal contratado" hint="Não entra no caixa antes da baixa">
            {moneyText(totals.principalContract)}
          </Line>
          <Line name="Juros contratados" hint={`Descontos: ${currency(totals.discounts)}`}>
            {moneyText(totals.interestContract)}
          </Line>
        </dl>
      </section>
      <NextStep ref={corner} shortcut="Ctrl+Enter" hint="uma dívida sem venda" onClick={onNew}>
        Lançar valor no fiado
      </NextStep>
    </>
  )
}
