/*
 * Offers the way between the parts of the branches screen twice: as a popup menu that leaves out
 * the part one is in, and as a full menu in the side column, which marks it instead. Both are
 * built from one table and switch through `show` of the shared screen state, so nothing is
 * remembered here. The column also sums up the overview that was read last and makes room for
 * whatever its caller puts between figures and menu.
 */
import { BookCopy, Building2, Ellipsis, HandCoins, RefreshCw, Truck, Warehouse } from 'lucide-react'
import type { ReactNode } from 'react'
import { MenuEntry } from '../../../../ui/shell/kit/choices/MenuEntry'
import { PopupMenu } from '../../../../ui/shell/kit/choices/PopupMenu'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { Notice } from '../../../../ui/shell/kit/notices/Notice'
import type { Branches } from './use-branches'

/**
 * Both menus keep this order. `as const` leaves each `part` a literal, so that the compiler can
 * check it against what `show` accepts.
 */
const branchParts = [
  { part: 'stores', label: 'Lojas vinculadas', icon: Building2 },
  { part: 'catalog', label: 'Copiar cadastros', icon: BookCopy },
  { part: 'stock', label: 'Transferir estoque', icon: Warehouse },
  { part: 'transfers', label: 'Histórico de transferências', icon: Truck },
  { part: 'finance', label: 'Dívidas e contas', icon: HandCoins },
] as const

/** The way to the other parts, whatever stands beside the list. */
export const PartsMenu = ({ screen }: { screen: Branches }) => (
  <PopupMenu
    icon={Ellipsis}
    label="Partes de filiais e transferências"
    items={[
      { label: 'Atualizar', icon: RefreshCw, disabled: screen.busy !== '', onPress: screen.refresh },
      ...branchParts
        .filter(({ part }) => part !== screen.part)
        .map(({ part, ...entry }) => ({ ...entry, onPress: () => screen.show(part) })),
    ]}
  />
)

/** The column as long as nothing is chosen: where one is, how it stands, and where else one can go. */
export function Resting({ screen, children }: { screen: Branches; children?: ReactNode }) {
  const { found, linked, part, show } = screen
  // Before the first answer `found` is undefined; the empty object lets the totals be taken apart
  // all the same, and the missing figures then appear as 0.
  const { pending, transit, received } = found?.totals ?? {}
  // The first figure counts active links only: with two active ones and one invitation still
  // pending it reads 2.
  const figures = [
    ['Lojas vinculadas', linked.length],
    ['Pedidos / saídas', pending],
    ['Em trânsito', transit],
    ['Recebidas', received],
  ] as const
  // The notice for a terminal waits for `found`, so that it does not appear on a Host while the
  // overview is still being read.
  return (
    <section className="aside" aria-label="Filiais e transferências">
      <Head title={found?.companyName ?? 'Filiais'} below="Cadastros separados, estoque acompanhado" />
      <dl className="branch-figures">
        {figures.map(([name, count]) => (
          <div key={name}>
            <dt>{name}</dt>
            <dd>{count ?? 0}</dd>
          </div>
        ))}
      </dl>
      {found && !found.isHost && (
        <Notice>Este computador é um terminal desta empresa. Faça cópias de cadastros e movimentações no Host.</Notice>
      )}
      {children}
      <nav className="menu" aria-label="Gestão das filiais">
        {branchParts.map(entry => (
          <MenuEntry
            key={entry.part}
            icon={entry.icon}
            aria-current={entry.part === part ? 'page' : undefined}
            onClick={() => show(entry.part)}
          >
            {entry.label}
          </MenuEntry>
        ))}
      </nav>
      <p className="remark">
        Empresas salvas neste computador. Os saldos consultados são locais; cada loja envia suas alterações ao Cloud
        quando está aberta. Confirme o recebimento na empresa de destino.
      </p>
    </section>
  )
}
