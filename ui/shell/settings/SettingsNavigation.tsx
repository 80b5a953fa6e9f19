/*
 * Draws the settings screen: a searchable index, the work area with the chosen section, and a
 * foot. Which section is shown is the parent's to hold: a press reports an id through onSelect,
 * and the screen changes when that id comes back as a prop. The query narrows only the index,
 * while the cards of the overview list all sections. The price schedule is added here with a panel
 * of its own, which is given the foot while it is shown; the other panels stay mounted behind it,
 * hidden.
 */
import { CalendarClock, LayoutGrid, type LucideIcon, Printer } from 'lucide-react'
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import { Icon } from '../kit/buttons/Icon'
import { MenuEntry } from '../kit/choices/MenuEntry'
import { SearchInput } from '../kit/fields/SearchInput'
import { Head } from '../kit/figures/Head'
import { Tag } from '../kit/figures/Tag'
import { foldWords } from '../words/formats'
import { settingsSearchIndex } from '../words/settings'

export type SettingsSection = { id: string; title: string; Icon: LucideIcon; description: string }

export type SettingsNavigationProps = {
  /** "overview" or the id of a section. */
  section: string
  /**
   * Without the price schedule, which is appended here.
   */
  sections: readonly SettingsSection[]
  onSelect(section: string): void
  /** How many changes wait to be saved. */
  dirty: number
  /** The panels of the sections. */
  children: ReactNode
  /** Saves by itself: it gets the foot of the screen for its own next step. */
  priceSchedule(foot: HTMLElement | null): ReactNode
  /**
   * Drawn on the overview only, above its cards.
   */
  operationState?: ReactNode
  /** There is a screen for printer and scale. */
  equipment?: boolean
  /** How loading or saving went. */
  status?: string
  /** Saving, the next step, and what else can be done with the changes. */
  actions?: ReactNode
}

/**
 * Not one of the sections, so it gets no card on its own page and the search never filters it out.
 */
const overview = {
  id: 'overview',
  title: 'Tudo no lugar certo',
  description: 'Confira a operação e encontre os ajustes mais usados.',
}
const priceScheduleSection: SettingsSection = {
  id: 'priceSchedule533',
  title: 'Preço por horário',
  Icon: CalendarClock,
  description: 'Aumento automático, dias da semana e retorno ao preço normal.',
}
/**
 * Folded by the same function as the query, or the two could not be compared as plain texts.
 */
const equipmentWords = foldWords('equipamentos impressora balança etiqueta gaveta leitor')

export function SettingsNavigation(props: SettingsNavigationProps) {
  const { section, onSelect, dirty } = props
  const [query, setQuery] = useState('')
  // State and not a ref: the element exists only after the first render, and setting it renders
  // again, so that priceSchedule receives it instead of null.
  const [foot, setFoot] = useState<HTMLElement | null>(null)
  const words = foldWords(query).split(' ')
  // Every word must occur, in any order and also as part of a longer one: "bal impr" fits
  // "impressora balança" once both are folded. An empty word is in every text.
  const holds = (text: string) => words.every(word => text.includes(word))

  const sections = [...props.sections, priceScheduleSection]
  // A section without an entry in the search index is still found by title and description, since
  // join turns undefined into an empty text.
  const found = sections.filter(({ id, title, description }) =>
    holds(foldWords([title, description, settingsSearchIndex[id]].join(' '))),
  )
  const equipment = !!props.equipment && holds(equipmentWords)
  const ownFoot = section === priceScheduleSection.id
  // Turns true at the first visit and never back. The schedule is mounted only then, and
  // afterwards merely hidden, so it keeps its state.
  const [scheduleOpened, setScheduleOpened] = useState(ownFoot)
  // Set while rendering, which makes React render again before it goes on to the children. The
  // second condition ends that after one round.
  if (ownFoot && !scheduleOpened) setScheduleOpened(true)
  // The overview is reached by this fallback, as is an id that no section has. The head compares
  // with this same object to choose its upper line.
  const current = sections.find(({ id }) => id === section) ?? overview

  const work = useRef<HTMLDivElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: another area begins at its top.
  useLayoutEffect(() => {
    // In a layout effect, so that the old scroll position is never painted with the new section.
    // The element is drawn in every case, hence the "!".
    work.current!.scrollTop = 0
  }, [section])

  // Used by the index, the cards and Enter alike. Clearing the query brings the whole index back.
  function select(id: string) {
    setQuery('')
    onSelect(id)
  }

  const entry = (id: string, icon: LucideIcon, title: string, description: string) => (
    <MenuEntry
      key={id}
      icon={icon}
      small={description}
      aria-current={id === section ? 'page' : undefined}
      onClick={() => select(id)}
    >
      {title}
    </MenuEntry>
  )

  return (
    <main className="split">
      <nav className="index" aria-label="Áreas das configurações">
        <Head title="Seu PDV, do seu jeito" below="Configurações da empresa" />
        <SearchInput
          autoFocus
          label="Buscar configuração"
          placeholder="Buscar Pix, estoque, backup…"
          value={query}
          onChange={setQuery}
          onKeyDown={({ key }) => {
            // A blank query finds everything, so without this Enter would jump to the first
            // section. Otherwise the first match wins, and equipment is opened only if no section
            // fits.
            if (key !== 'Enter' || !query.trim()) return
            if (found[0]) select(found[0].id)
            else if (equipment) location.hash = '#/equipamentos'
          }}
        />
        <div className="menu">
          {entry('overview', LayoutGrid, 'Visão geral', 'Estado do PDV e atalhos')}
          {found.map(({ id, Icon: icon, title, description }) => entry(id, icon, title, description))}
          {equipment && (
            <a href="#/equipamentos">
              <Icon of={Printer} />
              <span className="two">
                Equipamentos
                <small>Impressora, balança e leitor</small>
              </span>
            </a>
          )}
        </div>
        {found.length === 0 && !equipment && (
          <p role="status">Nada encontrado. Tente “Pix”, “juros” ou “impressora”.</p>
        )}
      </nav>

      <div ref={work} className="work">
        <Head
          level={1}
          above={`CONFIGURAÇÕES / ${current === overview ? 'VISÃO GERAL' : current.title.toLocaleUpperCase('pt-BR')}`}
          title={current.title}
          below={current.description}
        >
          {dirty > 0 && (
            <span role="status">
              <Tag type="warning">{dirty} alteração(ões) por salvar</Tag>
            </span>
          )}
        </Head>
        {section === 'overview' && (
          <>
            {props.operationState}
            <div className="figures">
              {sections.map(({ id, Icon: icon, title, description }) => (
                <button key={id} type="button" onClick={() => select(id)}>
                  <Icon of={icon} />
                  {title}
                  <small>{description}</small>
                </button>
              ))}
            </div>
            <section>
              <h2>Continue vendendo sem internet</h2>
              <p>
                O catálogo local, as vendas e o PIX por chave continuam funcionando sem internet. Os envios pendentes
                são retomados quando a conexão volta.
              </p>
              <p>
                <b>Pix por chave:</b> confira o crédito no banco antes de confirmar manualmente. Pix automático,
                autorização fiscal e serviços do Cloud precisam de conexão.
              </p>
            </section>
          </>
        )}
        {(ownFoot || scheduleOpened) && (
          <div className="work-part" hidden={!ownFoot}>
            {props.priceSchedule(ownFoot ? foot : null)}
          </div>
        )}
        {/* Out of sight, not gone: the panels keep what was typed. */}
        <div className="work-part" hidden={ownFoot}>
          {props.children}
        </div>
      </div>
      <footer ref={setFoot}>
        {!ownFoot && (
          <>
            <p className="two">
              <strong>{dirty > 0 ? `${dirty} alteração(ões) gerais por salvar` : 'Configurações gerais em dia'}</strong>
              <small className="quiet" role="status">
                {props.status ||
                  'As alterações gerais são salvas neste computador. O envio ao Cloud continua em segundo plano.'}
              </small>
            </p>
            {props.actions}
          </>
        )}
      </footer>
    </main>
  )
}
