/*
 * The tutorials page: a searchable list by category, with the live sessions that can be joined
 * beside it. The feed gives the items, and everything else is worked out from them at each
 * drawing; only the search, the category and the opened item are kept. The list, the live cards
 * and the corner key all open the same dialog through that one state. Search and category narrow
 * the list alone, not the live sessions.
 */
import './tutorials.css'
import { GraduationCap, RefreshCw } from 'lucide-react'
import { useRef, useState } from 'react'
import { Button } from '../../shell/kit/buttons/Button'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { Segmented } from '../../shell/kit/choices/Segmented'
import { SearchInput } from '../../shell/kit/fields/SearchInput'
import { Head } from '../../shell/kit/figures/Head'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { useListKeys } from '../../shell/kit/lists/use-list-keys'
import { Notice } from '../../shell/kit/notices/Notice'
import { foldWords } from '../../shell/words/formats'
import { useSearchFocus } from '../../shell/words/use-search-focus'
import { tutorialLiveState } from './live'
import type { TutorialItem } from './media'
import { TutorialCard, watchText } from './TutorialCard'
import { TutorialLiveCard } from './TutorialLiveCard'
import { TutorialPlayerDialog } from './TutorialPlayerDialog'
import { useTutorialsFeed } from './use-tutorials-feed'

/**
 * Both the label and the value that means no filter. The list, the status line and the empty state
 * compare with it, so they must all use this constant.
 */
const everything = 'Todos'

/** What there is to watch and to read stands where goods stand, and beside it whom one can ask. */
export function TutorialsLibrary() {
  const { items, busy, error, refresh, attendance } = useTutorialsFeed({ asks: true })
  const [search, setSearch] = useState('')
  const [category, setCategory] = useState(everything)
  // Holds the item itself, so a search that drops its card from the list does not close the
  // dialog.
  const [open, setOpen] = useState<TutorialItem>()
  const field = useRef<HTMLInputElement>(null)
  const corner = useRef<HTMLButtonElement>(null)
  // The same field and corner button that are drawn below are handed over here. With no live
  // session there is no corner button, and its ref stays null.
  useListKeys({ search: field, next: corner })
  useSearchFocus([], field)

  // Folded once here and compared with text folded in the same way, so both sides must go through
  // foldWords or matches would be lost.
  const wanted = foldWords(search)
  // An item has to pass both the category and the search. The three texts are joined before the
  // search, so a phrase may run from one into the next: title 'Pix' and description 'no caixa' are
  // found by 'Pix no'. With nothing wanted each text matches, as it contains the empty string.
  const found = items.filter(
    item =>
      (category === everything || foldWords(item.category) === foldWords(category)) &&
      foldWords([item.title, item.description, item.category].join(' ')).includes(wanted),
  )
  // They stay beside the list, whatever is looked for in it.
  const lives = items.filter(item => tutorialLiveState(item, Date.now())?.canJoin)
  // The first session in the order of the feed, not necessarily the soonest. It is undefined when
  // there is none, and then the corner key is not drawn.
  const [next] = lives
  // Taken from all items and not from those found, so the choices stay while somebody types. The
  // Set names each category once, in the order of its first item.
  const categories = [everything, ...new Set(items.map(item => item.category))]
  // The layout is split only when there is something for the side. The warning about a failed
  // refresh stands above the list and leaves the loaded items in use. The plural follows the
  // count: 1 reads 'conteúdo', 0 and 2 read 'conteúdos'.
  return (
    <main className={lives.length ? 'split office tutorials-screen' : 'tutorials-screen'}>
      <div className="work">
        <Head
          above="FEITO PARA O SEU DIA A DIA"
          title="Aprenda. Pratique. Venda melhor."
          below="Vídeos e guias para você aproveitar cada recurso do PDV."
        >
          <Button icon={RefreshCw} busy={busy && 'Atualizando…'} onClick={refresh}>
            Atualizar vídeos
          </Button>
        </Head>
        <div className="tools">
          <SearchInput
            ref={field}
            label="Pesquisar tutoriais"
            placeholder="Busque por produtos, vendas, Pix, impressora…"
            shortcut="Ctrl+F"
            value={search}
            onChange={setSearch}
          />
          <Segmented
            label="Categorias de tutoriais"
            value={category}
            choices={categories.map(value => ({ value, label: value }))}
            onChange={setCategory}
          />
        </div>
        {error && <Notice type="warning">{`${error} Os conteúdos já carregados continuam disponíveis.`}</Notice>}
        <p className="quiet" role="status">
          {found.length} conteúdo{found.length !== 1 && 's'}
          {category !== everything && ` em ${category}`}
        </p>
        {found.length === 0 && <Nothing busy={busy} searched={!!wanted || category !== everything} />}
        <div className="tutorials">
          {found.map(item => (
            <TutorialCard key={item.id || item.videoUrl} item={item} onOpen={setOpen} />
          ))}
        </div>
      </div>
      {lives.length > 0 && (
        <section className="aside" aria-label="Encontros ao vivo">
          {lives.map(item => (
            <TutorialLiveCard key={item.id} item={item} onAttendance={attendance} onOpen={setOpen} />
          ))}
        </section>
      )}
      {next && (
        <NextStep ref={corner} shortcut="Ctrl+Enter" hint={next.title} onClick={() => setOpen(next)}>
          {watchText(next)}
        </NextStep>
      )}
      {open && <TutorialPlayerDialog item={open} onClose={() => setOpen(undefined)} />}
    </main>
  )
}

/**
 * Drawn only for an empty list. Loading goes first, so nobody is told that nothing was found
 * before the answer is there; after that the text depends on whether a search or category may have
 * hidden the items.
 */
const Nothing = ({ busy, searched }: { busy: boolean; searched: boolean }) =>
  busy ? (
    <p className="quiet">Carregando tutoriais…</p>
  ) : (
    <EmptyState
      icon={GraduationCap}
      title="Nenhum conteúdo encontrado"
      text={searched ? 'Tente outro termo ou categoria.' : 'Os tutoriais publicados no painel do site aparecerão aqui.'}
    />
  )
