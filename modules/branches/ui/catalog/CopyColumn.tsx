/*
 * Lets somebody choose records of a linked company and copy them into the current one. Every copy
 * passes through a `Plan`: ticked rows become one directly, while whole catalogs and search
 * results first ask the main process for their ids through `prepare`. Setting the plan opens a
 * dialog, and only its confirmation starts `copy.copy`. From then on `copy.copying` decides what
 * the column and its corner button show, until the copy ends or is stopped.
 */
import { CopyPlus, UsersRound, X } from 'lucide-react'
import { type Ref, useState } from 'react'
import { rendererApi } from '../../../../ui/shell/client'
import { IconButton } from '../../../../ui/shell/kit/buttons/IconButton'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { MenuEntry } from '../../../../ui/shell/kit/choices/MenuEntry'
import { Dialog, DialogActions } from '../../../../ui/shell/kit/dialogs/Dialog'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { Notice } from '../../../../ui/shell/kit/notices/Notice'
import type { Branches } from '../frame/use-branches'
import { CopyReport } from './CopyReport'
import { type Kind, kindNames } from './rows'
import type { Catalog } from './use-catalog'
import type { Copy } from './use-copy'

/**
 * The ids are kept together with the source and kind they were gathered for, since the same number
 * means another record in another company or kind.
 */
type Plan = { ids: readonly number[]; source: string; kind: Kind }
/**
 * With 'filter' the current search and category are meant to narrow the records, with 'all' the
 * whole kind is wanted.
 */
type Prepare = (kind: Kind, scope: 'all' | 'filter') => void
type Props = { screen: Branches; catalog: Catalog; copy: Copy; corner: Ref<HTMLButtonElement> }

/** What will be copied into this company, and how far a copy is. */
export function CopyColumn({ screen, catalog, copy, corner }: Props) {
  // Renamed because the catalog has a `found` too: this one describes the current company, the
  // other one the search results.
  const { found: overview, run, busy, failure } = screen
  const { source, query, chosen, choose } = catalog
  const [plan, setPlan] = useState<Plan>()
  // Empty while no source is chosen or it is not among the linked companies; the heading then
  // leaves out the line with the arrow.
  const from = catalog.companies.find(({ id }) => id === source)?.name ?? ''
  const way = `${from} → ${overview?.companyName}`
  // No new copy may be prepared while the company's overview is not loaded, on a computer that is
  // not the host, without a source, while any other task of the screen runs, or during a copy.
  const closed = !overview?.isHost || !source || busy !== '' || copy.copying

  // The kind is a parameter and not the catalog's own, because the menu can ask for all customers
  // while products are listed.
  const prepare: Prepare = (kind, scope) =>
    run('plan', async () => {
      // Search and category are sent for both scopes, so it is `scope` that tells the other side
      // whether they count.
      const { search, category } = query
      const { ids } = await rendererApi.invoke('branches:copyPlan534', { source, kind, scope, search, category })
      // An empty plan would open a dialog about copying 0 records. Thrown inside the task named
      // 'plan', this belongs to the failures that the notice below picks out by that name.
      if (!ids.length) throw new Error('Nenhum cadastro encontrado para copiar.')
      setPlan({ ids, source, kind })
    })

  return (
    <>
      <section className="aside branch-basket" aria-label="Copiar e vincular cadastros">
        <Head
          above={from && way}
          title={chosen.size ? `${chosen.size} selecionado(s)` : 'Copiar e vincular cadastros'}
          below="Estoque, dívidas e créditos não vão junto. O que já está vinculado fica como está."
        >
          {chosen.size > 0 && (
            <IconButton icon={X} label="Limpar seleção" disabled={copy.copying} onClick={() => choose(new Map())} />
          )}
        </Head>
        {overview && !overview.isHost && <Notice>Faça cópias de cadastros no computador Host desta empresa.</Notice>}
        <Notice type="error">{failure.of === 'plan' && failure.message}</Notice>
        {copy.report && <CopyReport copy={copy} report={copy.report} />}
        {chosen.size > 0 && !copy.copying ? (
          <ChosenRecords of={catalog} />
        ) : (
          <WholeCatalogs closed={closed} onPrepare={prepare} />
        )}
      </section>
      <Step {...{ screen, catalog, copy, corner, closed }} onPrepare={prepare} onPlan={setPlan} />
      {plan && (
        <PlanDialog plan={plan} way={way} onClose={() => setPlan(undefined)} onConfirm={() => copy.copy(plan)} />
      )}
    </>
  )
}

/**
 * Limits only what is drawn. With 350 records chosen the list shows the first 200 in the order
 * they were ticked, but the heading says 350 and the button copies all 350.
 */
const mostShown = 200

/**
 * Removal goes by the line's key and not by its position, so with more than 200 chosen the next
 * hidden one moves up into the list.
 */
const ChosenRecords = ({ of: { chosen, drop } }: { of: Catalog }) => (
  <ul className="entries">
    {[...chosen.values()].slice(0, mostShown).map(({ key, name, code }) => (
      <li key={key}>
        <span className="two grow">
          {name}
          <small className="quiet">{code}</small>
        </span>
        <IconButton icon={X} label={`Remover ${name}`} onClick={() => drop(key)} />
      </li>
    ))}
  </ul>
)

/**
 * Both entries ask for the scope 'all' and a fixed kind, whatever is listed at the moment.
 * Suppliers have no entry here; they are copied by ticking them or through the search results.
 */
const WholeCatalogs = ({ closed, onPrepare }: { closed: boolean; onPrepare: Prepare }) => (
  <div className="menu">
    <MenuEntry
      icon={CopyPlus}
      disabled={closed}
      small="Cadastro completo e variações. Estoque novo começa em zero."
      onClick={() => onPrepare('products', 'all')}
    >
      Copiar todos os produtos
    </MenuEntry>
    <MenuEntry
      icon={UsersRound}
      disabled={closed}
      small="Nome, contato e endereço. Sem transferir dívidas ou créditos."
      onClick={() => onPrepare('customers', 'all')}
    >
      Copiar todos os clientes
    </MenuEntry>
  </div>
)

/**
 * The corner button has three states, and their order matters: a running copy comes before ticked
 * rows, and ticked rows before the search results. All three share the `corner` ref, so whoever
 * holds it reaches the button that is drawn.
 */
function Step({
  screen,
  catalog,
  copy,
  corner,
  closed,
  onPrepare,
  onPlan,
}: Props & { closed: boolean; onPrepare: Prepare; onPlan(plan: Plan): void }) {
  const { source, kind, query, found } = catalog
  const rows = [...catalog.chosen.values()]
  // Must be asked first: a copy does not empty the selection, so the rows would otherwise still
  // offer a new copy and there would be no way to stop this one.
  if (copy.copying)
    return (
      <NextStep
        ref={corner}
        shortcut="Ctrl+Enter"
        disabled={copy.stops}
        hint={
          copy.stops ? 'A cópia será interrompida ao terminar o lote atual.' : 'O que já foi salvo permanece vinculado.'
        }
        onClick={copy.stopSoon}
      >
        Parar após este lote
      </NextStep>
    )
  // The ids are known already, so this goes to the dialog without asking the main process. In copy
  // mode a product is one line whatever its sizes, so no id comes twice.
  if (rows.length)
    return (
      <NextStep
        ref={corner}
        shortcut="Ctrl+Enter"
        disabled={closed}
        hint={`para ${screen.found?.companyName}`}
        onClick={() => onPlan({ ids: rows.map(({ productId }) => productId), source, kind })}
      >
        {rows.length === 1 ? 'Copiar 1 selecionado' : `Copiar ${rows.length} selecionados`}
      </NextStep>
    )
  // Only a page of the results is loaded here, so `prepare` has to fetch the ids of all of them.
  // It waits while a search is loading and stays disabled when nothing was found.
  return (
    <NextStep
      ref={corner}
      busy={screen.busy === 'plan'}
      disabled={closed || catalog.loading || !found?.total}
      hint={found ? `${found.total} ${kindNames[kind]}` : undefined}
      onClick={() => onPrepare(kind, 'filter')}
    >
      {query.category ? 'Copiar esta categoria / filtro' : 'Copiar resultados da busca'}
    </NextStep>
  )
}

const PlanDialog = ({
  plan: { ids, kind },
  way,
  onClose,
  onConfirm,
}: {
  /**
   * Its `ids` are never empty, for `prepare` refuses an empty answer and the ticked rows are
   * offered only when there are some.
   */
  plan: Plan
  way: string
  onClose(): void
  onConfirm(): void
}) => (
  <Dialog
    title={`Copiar ${ids.length} ${kindNames[kind]}`}
    onClose={onClose}
    onSubmit={() => {
      // Closing clears the plan in the parent's state, but `onConfirm` still holds the plan it was
      // drawn with, so the copy gets its ids.
      onClose()
      // The copy is not awaited; its progress and its failures appear in the report of the column.
      onConfirm()
    }}
    actions={
      <DialogActions cancelLabel="Voltar" onCancel={onClose}>
        Confirmar cópia
      </DialogActions>
    }
  >
    <p>
      <b>{way}</b>
    </p>
    <p>
      Cadastros novos serão vinculados à origem. Cadastros já vinculados serão reaproveitados. Estoque, dívidas e
      créditos não são transferidos nesta etapa.
    </p>
    <p className="quiet">
      Se um cadastro exigir revisão, ele aparecerá no resultado e os demais continuarão sendo copiados.
    </p>
  </Dialog>
)
