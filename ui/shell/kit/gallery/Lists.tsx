/*
 * Draws a whole sales screen from fixed sample rows, with no request behind it. Search text, sort
 * order, selection and period live in the state of one component. Each render filters and sorts
 * the sample sales anew, adds up the chosen ones and hands the result to the table, whose
 * callbacks write back into the same state. The pagination has its own page and size, which do not
 * cut the rows. Opening a row or pressing an item of the popup menu only raises a notice.
 */
import {
  Bell,
  Boxes,
  ChartNoAxesColumn,
  Ellipsis,
  House,
  LogOut,
  Maximize,
  Package,
  Printer,
  ReceiptText,
  RefreshCw,
  Settings,
  ShoppingCart,
  UserRound,
  UsersRound,
  Wallet,
} from 'lucide-react'
import { useState } from 'react'
import { Button } from '../buttons/Button'
import { Icon } from '../buttons/Icon'
import { IconButton } from '../buttons/IconButton'
import { PopupMenu } from '../choices/PopupMenu'
import { Segmented } from '../choices/Segmented'
import { moneyText } from '../fields/money-text'
import { SearchInput } from '../fields/SearchInput'
import { Tag } from '../figures/Tag'
import { EmptyState } from '../lists/EmptyState'
import { Pagination } from '../lists/Pagination'
import { type Column, type Sort, Table } from '../lists/Table'
import type { NoticeType } from '../notices/Notice'
import { notify } from '../notices/notify'

/**
 * The state is a pair of the words shown and the tone of their tag. The tone may be left out, as
 * in the sale 10478, and the tag then gets undefined as its type.
 */
type Sale = { id: number; time: string; customer: string; payment: string; state: [string, NoticeType?]; total: number }

/**
 * The annotation keeps this a pair; without it TypeScript would infer an array of strings, which
 * does not fit the state of a sale.
 */
const paid: Sale['state'] = ['Paga', 'success']
const nobody = 'Consumidor não identificado'
/**
 * Each id is there once, since it serves as row key and as the mark of a chosen row. Times are
 * written with two digits for the hour, so comparing them as text also orders them by the clock:
 * '13:58' comes before '14:09'.
 */
const sales: Sale[] = [
  { id: 10486, time: '14:32', customer: nobody, payment: 'PIX Checkout, Dinheiro', state: paid, total: 150.67 },
  {
    id: 10485,
    time: '14:27',
    customer: 'Antônio Nunes',
    payment: 'PIX Checkout',
    state: ['Aguardando PIX', 'warning'],
    total: 64.9,
  },
  { id: 10484, time: '14:21', customer: 'Maria Helena Prado', payment: 'Fiado', state: paid, total: 212.35 },
  { id: 10483, time: '14:09', customer: nobody, payment: 'Débito', state: paid, total: 38.7 },
  {
    id: 10482,
    time: '13:58',
    customer: 'Oficina do Tião',
    payment: 'Crédito 3x',
    state: ['Cancelada', 'error'],
    total: 486,
  },
  { id: 10481, time: '13:51', customer: nobody, payment: 'Dinheiro', state: paid, total: 12.9 },
  { id: 10480, time: '13:47', customer: 'Padaria Pão da Vila', payment: 'PIX Checkout', state: paid, total: 1204.15 },
  { id: 10479, time: '13:40', customer: nobody, payment: 'Dinheiro', state: paid, total: 7.49 },
  { id: 10478, time: '13:36', customer: 'Ana Souza', payment: 'Orçamento', state: ['Orçamento'], total: 329 },
]

/**
 * A column marked sortable needs a key that is also a plain field of the sale, because sorting
 * reads the field by that key. The like texts fill the placeholder lines while rows are undefined;
 * the total has none, so the table falls back to its '000,00' for number columns.
 */
const columns: Column<Sale>[] = [
  { key: 'id', label: 'Venda', cell: sale => sale.id, sortable: true, like: '10477' },
  { key: 'time', label: 'Hora', cell: sale => sale.time, sortable: true, like: '13:31' },
  { key: 'customer', label: 'Cliente', cell: sale => sale.customer, sortable: true, like: nobody },
  { key: 'payment', label: 'Pagamento', cell: sale => sale.payment, like: 'Dinheiro' },
  { key: 'state', label: 'Situação', cell: ({ state: [name, type] }) => <Tag type={type}>{name}</Tag>, like: 'Paga' },
  { key: 'total', label: 'Total', cell: sale => moneyText(sale.total), sortable: true, number: true },
]

/**
 * With as const each entry stays a pair of icon and name, so taking it apart below gives each half
 * its own type instead of a union of both.
 */
const menu = [
  [House, 'Visão geral'],
  [ShoppingCart, 'Frente de caixa'],
  [Package, 'Produtos'],
  [UsersRound, 'Clientes'],
  [ReceiptText, 'Vendas'],
  [Boxes, 'Estoque'],
  [Wallet, 'Financeiro'],
  [ChartNoAxesColumn, 'Relatórios'],
  [Settings, 'Configurações'],
] as const

/** An ordinary screen with a list; the period changes between its rows, the time before them, and nothing. */
export function Lists() {
  const [query, setQuery] = useState('')
  const [period, setPeriod] = useState('Hoje')
  // Page and size go to the pagination alone. At the start they fit its fixed figures: 268 records
  // at 20 a page make 13.4, so 14 pages, the last one partly filled.
  const [page, setPage] = useState(1)
  const [size, setSize] = useState(20)
  // The latest sale stands first. Pressing the header of the sorted column turns the order round,
  // and pressing another one starts there ascending.
  const [sort, setSort] = useState<Sort>({ key: 'time', descending: true })
  // The type is spelled out because the table hands back keys that may be strings or numbers; from
  // the two ids alone it would be inferred as a set of numbers. The table copies the set before
  // changing it, so React sees a new object and renders again.
  const [selected, setSelected] = useState(new Set<string | number>([10485, 10484]))

  // The cast lists the four sortable columns by hand. A further sortable column belongs here too,
  // as the compiler does not notice one that is missing.
  const value = (sale: Sale) => sale[sort.key as 'id' | 'time' | 'customer' | 'total']
  // The search runs over id, customer and total joined by spaces, ignoring case, so '10485 ant'
  // finds Antônio Nunes. Since filter returns a new array, the sort in place leaves the shared
  // sample list untouched.
  const rows = sales
    .filter(sale => `${sale.id} ${sale.customer} ${sale.total}`.toLowerCase().includes(query.toLowerCase()))
    .sort((a, b) => (value(a) < value(b) ? -1 : 1) * (sort.descending ? -1 : 1))
  // Only chosen rows that also pass the search are added up. With the selection at the start and
  // no search, that is 64.90 + 212.35 = 277.25; with none left the sum is 0.
  const sum = rows.filter(sale => selected.has(sale.id)).reduce((total, sale) => total + sale.total, 0)
  // Gives back a function, so the notice appears on the press and not while the menu items are
  // being built during render.
  const told = (what: string) => () => notify(what, 'info')

  // A period other than 'Hoje' and 'Vazio' gives the table undefined instead of an array. That
  // difference matters: undefined draws placeholder lines, while an empty array draws the empty
  // state and drops the footer with the sums.
  return (
    <>
      <nav className="nav" aria-label="Acesso rápido">
        {menu.map(([icon, name]) => (
          <button
            key={name}
            type="button"
            className="icon-btn"
            data-quick-label={name}
            aria-label={name}
            aria-current={name === 'Vendas' ? 'page' : undefined}
          >
            <Icon of={icon} />
          </button>
        ))}
      </nav>
      <header className="bar">
        <h1>Vendas</h1>
        <p className="two online">
          <strong>Juliana Alves</strong>
          <small className="quiet">Online</small>
        </p>
        <IconButton icon={Bell} label="Avisos" count={2} />
        <PopupMenu
          icon={Ellipsis}
          label="Mais"
          items={[
            { label: 'Modo caixa', icon: Maximize, shortcut: 'F11', onPress: told('Modo caixa') },
            { label: 'Sincronizar', icon: RefreshCw, onPress: told('Sincronizar') },
            { label: 'Trocar funcionário', icon: UserRound, onPress: told('Trocar funcionário') },
            { label: 'Sair desta conta', icon: LogOut, onPress: told('Sair desta conta') },
          ]}
        />
      </header>
      <main className="work">
        <div className="tools">
          <SearchInput label="Buscar venda" placeholder="Número, cliente ou valor" value={query} onChange={setQuery} />
          <Segmented
            label="Período"
            choices={['Hoje', 'Carregando', 'Vazio'].map(name => ({ value: name, label: name }))}
            value={period}
            onChange={setPeriod}
          />
          <Button icon={Printer}>Imprimir</Button>
        </div>
        <Table
          columns={columns}
          rows={period === 'Hoje' ? rows : period === 'Vazio' ? [] : undefined}
          rowKey={sale => sale.id}
          onOpen={sale => notify(`Venda ${sale.id}`, 'info')}
          sort={sort}
          onSort={setSort}
          selected={selected}
          onSelect={setSelected}
          empty={<EmptyState icon={ReceiptText} title="Nenhuma venda" text="As vendas do período aparecem aqui." />}
          sums={{ id: `${selected.size} selecionadas`, total: moneyText(sum) }}
        />
        <Pagination
          page={page}
          pages={14}
          total={268}
          pageSize={size}
          onPage={setPage}
          onSize={setSize}
          loading={period === 'Carregando'}
        />
      </main>
    </>
  )
}
