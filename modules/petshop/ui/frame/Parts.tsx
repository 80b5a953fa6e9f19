/*
 * Leads from part to part of the pet shop, and shows the shop's figures while no record is chosen.
 * Tabs, menu entries and figures all call `screen.show`, which forgets the record somebody was led
 * to and sets the part; the `part` that comes back marks the current entry. The figures come from
 * the shared dashboard request, which `refresh` reads again. `NobodyChosen` sets a corner button
 * below those figures, and its `corner` ref lets the list's keys reach that button.
 */
import {
  Bell,
  CalendarDays,
  ChartNoAxesColumn,
  CreditCard,
  FileSignature,
  FolderLock,
  Hotel,
  House,
  type LucideIcon,
  PawPrint,
  RefreshCw,
  Stethoscope,
  UsersRound,
} from 'lucide-react'
import { type ReactNode, type Ref, useState } from 'react'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { MenuEntry } from '../../../../ui/shell/kit/choices/MenuEntry'
import { PopupPanel } from '../../../../ui/shell/kit/choices/PopupPanel'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { BesideTitle } from '../../../../ui/shell/layout/BesideTitle'
import type { Petshop, PetshopPart } from './use-petshop'

/**
 * `part` is what `show` receives and also the React key, so it may stand only once across both
 * lists: the menu joins them.
 */
type Entry = { part: PetshopPart; label: string; icon: LucideIcon }

/** Those of every hour: they stand beside the title. */
const daily: readonly Entry[] = [
  { part: 'overview', label: 'Visão geral', icon: House },
  { part: 'tutors', label: 'Tutores', icon: UsersRound },
  { part: 'pets', label: 'Pets', icon: PawPrint },
  { part: 'agenda', label: 'Agenda', icon: CalendarDays },
  { part: 'stays', label: 'Hospedagem', icon: Hotel },
]
/**
 * These have no tab and are reached through the menu alone. An entry moved from here to `daily`
 * gains a tab and no longer marks "Mais".
 */
const others: readonly Entry[] = [
  { part: 'plans', label: 'Planos', icon: CreditCard },
  { part: 'contracts', label: 'Contratos', icon: FileSignature },
  { part: 'veterinary', label: 'Veterinário', icon: Stethoscope },
  { part: 'documents', label: 'Documentos', icon: FolderLock },
  { part: 'notifications', label: 'Comunicações', icon: Bell },
  { part: 'reports', label: 'Relatórios', icon: ChartNoAxesColumn },
]

/** The way from part to part, in the head of the screen. */
export function Areas({ screen: { part, show, refresh } }: { screen: Petshop }) {
  const [open, setOpen] = useState(false)
  // At "reports" no tab is current, so "Mais" carries the mark; at "pets" the tab does. Below,
  // false is turned into undefined because React would write a false data attribute out as "false"
  // instead of leaving it off.
  const isOther = others.some(entry => entry.part === part)
  return (
    <BesideTitle>
      <nav className="petshop-areas" aria-label="Áreas do Pet Shop">
        <div className="tabs">
          {daily.map(entry => (
            <button
              key={entry.part}
              type="button"
              aria-current={entry.part === part ? 'page' : undefined}
              onClick={() => show(entry.part)}
            >
              {entry.label}
            </button>
          ))}
        </div>
        <PopupPanel
          // Always the same word: with the name of its part it would push the tabs aside.
          label={<span data-current={isOther || undefined}>Mais</span>}
          name="Mais áreas do Pet Shop"
          className="menu"
          open={open}
          onOpen={setOpen}
        >
          {/* In a small window the first ones have no room beside the title. */}
          {[...daily, ...others].map(entry => (
            <MenuEntry
              key={entry.part}
              icon={entry.icon}
              aria-current={entry.part === part ? 'page' : undefined}
              onClick={() => {
                // Whether the panel is open is kept in this component and `show` knows nothing of
                // it, so the entry closes it itself.
                setOpen(false)
                show(entry.part)
              }}
            >
              {entry.label}
            </MenuEntry>
          ))}
          <MenuEntry
            icon={RefreshCw}
            onClick={() => {
              setOpen(false)
              // This raises `news` besides reloading the dashboard, so lists that follow `useNews`
              // read again too. Part, search and period stay as they are.
              refresh()
            }}
          >
            Atualizar
          </MenuEntry>
        </PopupPanel>
      </nav>
    </BesideTitle>
  )
}

/** The column as long as nothing is chosen: how the shop stands, and where each figure comes from. */
export function Resting({ screen, children }: { screen: Petshop; children?: ReactNode }) {
  // Before the dashboard has answered there is no `data`; the empty object keeps this line from
  // throwing, and each count is undefined. Such a count is drawn as a dash, while a real 0 stays
  // 0, since `??` replaces only null and undefined.
  const { summary } = screen.dashboard.data ?? {}
  // Name, count, and the part its button opens. `as const` keeps the third a literal that `show`
  // accepts, where a plain string would not compile. The name is the React key too, so no two may
  // be alike.
  const figures = [
    ['Tutores ativos', summary?.tutors, 'tutors'],
    ['Pets ativos', summary?.pets, 'pets'],
    ['Hoje', summary?.today_appointments, 'agenda'],
    ['Vacinas próximas', summary?.vaccines_due, 'overview'],
    ['Planos ativos', summary?.active_plans, 'plans'],
    ['Comunicações', summary?.notification_attention, 'notifications'],
  ] as const
  return (
    <section className="aside" aria-label="Módulo Pet Shop">
      <Head title="Módulo Pet Shop" />
      {children}
      <div className="bill">
        {figures.map(([name, count, part]) => (
          <button key={name} type="button" onClick={() => screen.show(part)}>
            <span className="two">{name}</span>
            <b>{count ?? '—'}</b>
          </button>
        ))}
      </div>
    </section>
  )
}

/** As long as nothing is chosen, the corner begins something new. */
export const NobodyChosen = ({
  screen,
  corner,
  onNew,
  children,
}: {
  screen: Petshop
  corner: Ref<HTMLButtonElement>
  onNew(): void
  /** What the corner says. */
  children: ReactNode
}) => (
  <>
    <Resting screen={screen} />
    <NextStep ref={corner} shortcut="Ctrl+Enter" onClick={onNew}>
      {children}
    </NextStep>
  </>
)
