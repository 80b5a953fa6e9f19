/*
 * Draws the side panel of one customer: name and contacts, address, a list of figures and a menu
 * of actions. The figures come from the detail that was passed in, and debt fields on the customer
 * row stand in where debtTotals has none. The menu depends on what is owed, on the two screen
 * checks and on the flags in vertical. Statements are made through the papers object that the
 * caller shares with its other sections, while editing and deleting are handed back to the caller.
 */
import { Car, HandCoins, Mail, MessageCircle, PawPrint, Pencil, Printer, Trash2, Undo2 } from 'lucide-react'
import { numberOf, textOf } from '../../../common/fields'
import { allAsMade } from '../../../common/reports/holds'
import type { CustomerDetail } from '../../../main/customers/detail/types'
import { MenuEntry } from '../../shell/kit/choices/MenuEntry'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { Initials } from '../../shell/kit/figures/Initials'
import { Line } from '../../shell/kit/figures/Line'
import { useScreenOpen, useShell } from '../../shell/layout/shell'
import { formatDate } from '../../shell/words/dates'
import { formatDocument, formatPhone } from '../../shell/words/formats'
import { writeEmail, writeWhatsApp } from '../contact'
import { phoneOf } from '../list/figures'
import type { Papers } from './debts/PaperButtons'
import { statements } from './debts/papers'

/** Who it is, what the shop's figures say, and what one can do for them. */
export function Profile({
  detail: { customer, totals, debtTotals },
  papers,
  onEdit,
  onDelete,
}: {
  detail: CustomerDetail
  /**
   * Shared with the caller's other paper buttons: while any paper is being made, papers.making
   * disables the statement entries here as well.
   */
  papers: Papers
  /**
   * The vehicle and animal entries pass 'module', Editar passes nothing. The arrow around the
   * plain call keeps the click event from arriving as tab.
   */
  onEdit(tab?: string): void
  onDelete(): void
}) {
  const { vertical } = useShell('vertical')
  // Both checks run on each render, outside any condition, because React needs hooks in a stable
  // order.
  const debts = useScreenOpen('/fiados')
  const returns = useScreenOpen('/devolucoes')
  // Gates the fiado link and the statement entries. It reads the customer row, while the balance
  // line prefers debtTotals.open.
  const owes = numberOf(customer.debt_open) > 0
  // What could not be read is not nothing.
  const money = (amount: unknown) => (amount === undefined ? '—' : moneyText(amount))
  // Only null or undefined falls back to the customer row; a total of 0 stays. With overdue 0 and
  // debt_overdue 30 the line shows zero.
  const late = debtTotals.overdue ?? customer.debt_overdue
  // Parts that come out empty are dropped before joining, so no stray commas appear: 'Rua A', no
  // number and 'Recife' give 'Rua A, Recife'. With nothing left the text is empty and the
  // placeholder shows.
  const place = [customer.address, customer.number, customer.city, customer.state]
    .map(textOf)
    .filter(Boolean)
    .join(', ')
  // Returns a handler instead of moving at once, so it can be called while rendering. Only the
  // hash changes and the page is not reloaded: customer 7 goes to #/fiados?customer=7.
  const goTo = (path: string) => () => location.assign(`#${path}?customer=${customer.id}`)
  return (
    <section className="aside" aria-label="Dados do cliente">
      <div className="profile">
        <Initials of={customer.name} />
        <Head
          above={textOf(customer.document) && formatDocument(customer.document)}
          title={formatPhone(phoneOf(customer))}
          below={textOf(customer.email) || 'Sem e-mail'}
        />
      </div>
      <small className="quiet">{place || 'Endereço não informado'}</small>
      <dl className="bill">
        <Line name="Compras">{totals.purchases ?? '—'}</Line>
        <Line name="Total gasto" hint={allAsMade}>
          {money(totals.spent)}
        </Line>
        {totals.profit !== undefined && (
          <Line name="Lucro das compras">
            <span
              className={totals.profit < 0 ? 'loss' : 'gain'}
              title={`Total vendido ${moneyText(totals.spent)} − custo histórico ${moneyText(totals.productCost)} − taxas e impostos da venda.`}
            >
              {moneyText(totals.profit)}
            </span>
          </Line>
        )}
        <Line name="Última compra">{formatDate(totals.lastPurchase)}</Line>
        <Line name="Saldo devedor" strong>
          {money(debtTotals.open ?? customer.debt_open)}
        </Line>
        <Line name="Atrasado" strong>
          <span className={numberOf(late) > 0 ? 'loss' : undefined}>{money(late)}</span>
        </Line>
      </dl>
      <div className="menu">
        <MenuEntry icon={MessageCircle} onClick={() => writeWhatsApp(customer)}>
          WhatsApp
        </MenuEntry>
        {textOf(customer.email) && (
          <MenuEntry icon={Mail} onClick={() => writeEmail(customer, 'Atendimento')}>
            E-mail
          </MenuEntry>
        )}
        {owes && debts && (
          <MenuEntry icon={HandCoins} onClick={goTo('/fiados')}>
            {numberOf(customer.booklet_open_count) > 0 ? 'Ver carnê' : 'Ver fiado'}
          </MenuEntry>
        )}
        {owes &&
          statements(customer.id).map(paper => (
            <MenuEntry key={paper.id} icon={Printer} disabled={!!papers.making} onClick={() => papers.make(paper)}>
              {paper.label}
            </MenuEntry>
          ))}
        {returns && (
          <MenuEntry icon={Undo2} onClick={goTo('/devolucoes')}>
            Devoluções
          </MenuEntry>
        )}
        {vertical.autoparts && (
          <MenuEntry icon={Car} onClick={() => onEdit('module')}>
            Veículos e revisões
          </MenuEntry>
        )}
        {vertical.petshop && (
          <MenuEntry icon={PawPrint} onClick={() => onEdit('module')}>
            Animais e prontuários
          </MenuEntry>
        )}
        <MenuEntry icon={Pencil} onClick={() => onEdit()}>
          Editar
        </MenuEntry>
        <MenuEntry icon={Trash2} className="loss" onClick={onDelete}>
          Excluir cliente
        </MenuEntry>
      </div>
    </section>
  )
}
