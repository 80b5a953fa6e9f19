/*
 * Shows each debt of a customer as a fold with its facts, installments, goods, payments and
 * papers, and lets the open ones be ticked and sent together. The ticked ids are the only state;
 * the selection, its total and the request are worked out from them on each render. The papers
 * object comes from the caller, so a paper in progress disables the buttons here and wherever else
 * that object is used.
 */
import { useState } from 'react'
import { numberOf, textOf } from '../../../../common/fields'
import { roundCurrency } from '../../../../common/money'
import type { CustomerDebt, CustomerDetail } from '../../../../main/customers/detail/types'
import { Check } from '../../../shell/kit/choices/Check'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { Head } from '../../../shell/kit/figures/Head'
import { Line } from '../../../shell/kit/figures/Line'
import { Tag } from '../../../shell/kit/figures/Tag'
import { formatDate } from '../../../shell/words/dates'
import { isOpen } from '../../list/lines'
import { Fold } from '../Fold'
import { Payments, SoldItems } from '../Purchases'
import { PaperButtons, type Papers } from './PaperButtons'
import { agreement, booklets, chosenStatement } from './papers'
import { debtFacts, debtName, debtStatus, installmentLine } from './texts'

/** Each purchase on credit with what is left of it; some of them can be chosen and sent to the customer. */
export function Debts({ detail: { customer, debts }, papers }: { detail: CustomerDetail; papers: Papers }) {
  // May still hold ids of debts that have been settled or have left the list since they were
  // ticked. Read selected for what counts.
  const [chosen, choose] = useState<ReadonlySet<number>>(new Set())
  const open = debts.filter(({ balance }) => isOpen(balance))
  // Goes through the open debts instead of the ticked ids, which drops what is no longer open. If
  // 3 and 4 are ticked and 4 gets paid, only 3 goes into the count, the total and the request.
  const selected = open.filter(({ id }) => chosen.has(id))
  // Built anew on each render, so the paper carries the ids ticked now. With none ticked the list
  // of ids is empty, which is why its button is disabled then.
  const statement = chosenStatement(
    customer.id,
    selected.map(({ id }) => id),
  )
  const toggle = (id: number, on: boolean) => {
    // React compares state by identity, so the set is copied first. Changing chosen in place and
    // setting it again would not redraw the ticks.
    const next = new Set(chosen)
    on ? next.add(id) : next.delete(id)
    choose(next)
  }
  // The box for all is ticked when the selected and open counts match. The bar needs at least one
  // open debt, otherwise 0 of 0 would show as everything selected. The total is rounded after
  // adding because fractions drift: 0.1 + 0.2 gives 0.30000000000000004.
  return (
    <section>
      <Head above="FIADO E DÍVIDAS IMPORTADAS" title="Detalhes da dívida e do acordo" />
      {statement.length > 0 && open.length > 0 && (
        <div className="tools chosen-debts">
          <Check
            checked={selected.length === open.length}
            onChange={on => choose(new Set(on ? open.map(({ id }) => id) : []))}
          >
            <span className="two">
              Selecionar todos os fiados em aberto
              <small className="quiet">Marque somente as compras que deseja enviar.</small>
            </span>
          </Check>
          <span className="two">
            <small className="quiet">Selecionados</small>
            <b>{selected.length}</b>
          </span>
          <span className="two">
            <small className="quiet">Total escolhido</small>
            <b>{moneyText(roundCurrency(selected.reduce((sum, { balance }) => sum + numberOf(balance), 0)))}</b>
          </span>
          <PaperButtons of={statement} by={papers} disabled={!selected.length} />
        </div>
      )}
      <div>
        {debts.map(debt => (
          <div key={debt.id} className="debt">
            {statement.length > 0 && (
              <Check
                aria-label={`Selecionar ${debt.sale_number}`}
                disabled={!isOpen(debt.balance)}
                checked={chosen.has(debt.id) && isOpen(debt.balance)}
                onChange={on => toggle(debt.id, on)}
              />
            )}
            <OneDebt debt={debt} papers={papers} />
          </div>
        ))}
      </div>
    </section>
  )
}

function OneDebt({ debt, papers }: { debt: CustomerDebt; papers: Papers }) {
  const { text, type } = debtStatus(debt)
  // Pairs of name and value. The name is also the React key, so two facts of one debt must not
  // share it.
  const facts = debtFacts(debt)
  // Looks at the overdue part, not at the whole balance, so a debt with money left but nothing
  // late keeps its next date uncoloured.
  const late = isOpen(debt.overdue_balance)
  // The empty list for a debt without a booklet leaves out the whole booklet section below,
  // heading included.
  const ownBooklets = numberOf(debt.booklet_enabled) === 1 ? booklets(debt) : []
  // Once the balance is no longer open, the next payment and its dot disappear and the note stands
  // alone. The agreement's note comes before the debt's own, and a fixed sentence fills in for
  // both.
  return (
    <Fold
      title={debtName(debt)}
      note={
        <>
          {isOpen(debt.balance) && (
            <span className={late ? 'loss' : undefined}>Próximo pagamento {formatDate(debt.next_due)}</span>
          )}
          {isOpen(debt.balance) && ' • '}
          {textOf(debt.agreement_note) || textOf(debt.note) || 'Sem observação no acordo.'}
        </>
      }
      tag={<Tag type={type}>{text}</Tag>}
      amount={moneyText(debt.balance)}
    >
      <dl className="figures three">
        {facts.map(([name, value]) => (
          <div key={name}>
            <dt>
              <small>{name}</small>
            </dt>
            <dd>{value}</dd>
          </div>
        ))}
      </dl>
      <small className="quiet">PARCELAS E VENCIMENTOS</small>
      {debt.installments_detail.length ? (
        <dl className="bill">
          {debt.installments_detail.map(installment => {
            // This late is the installment's own and hides the debt's late inside the callback, so
            // one overdue row is coloured without its neighbours.
            const { name, amount, late } = installmentLine(installment)
            return (
              <Line key={installment.id} name={name}>
                <span className={late ? 'loss' : undefined}>{amount}</span>
              </Line>
            )
          })}
        </dl>
      ) : (
        <p className="quiet">Parcelamento indisponível nesta dívida antiga.</p>
      )}
      <SoldItems
        items={debt.items}
        count={`PRODUTOS (${debt.items.length})`}
        none="Produtos indisponíveis nesta dívida antiga/importada."
      />
      <small className="quiet">PAGAMENTOS DA VENDA</small>
      {debt.payments.length ? (
        <dl className="bill">
          <Payments of={debt.payments} />
        </dl>
      ) : (
        <p className="quiet">A receber como fiado / convênio.</p>
      )}
      <div className="tools">
        <PaperButtons of={agreement(debt)} by={papers} />
      </div>
      {ownBooklets.length > 0 && (
        <>
          <Head
            above="DOCUMENTO DO CLIENTE"
            title={textOf(debt.booklet_code) || `Carnê #${debt.id}`}
            below="Modelo carnê completo com capa, canhotos, parcelas e vencimentos."
          />
          <div className="tools">
            <PaperButtons of={ownBooklets} by={papers} />
          </div>
        </>
      )}
    </Fold>
  )
}
