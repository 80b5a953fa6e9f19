import '../../assets/styles/office.css'
import './suppliers.css'
import {
  Camera,
  Ellipsis,
  FileDown,
  FileSpreadsheet,
  FileUp,
  KeyRound,
  PencilLine,
  Plus,
  RefreshCw,
} from 'lucide-react'
import { useRef, useState } from 'react'
import { rendererApi } from '../shell/client'
import { comingUp } from '../shell/double-press'
import { Button } from '../shell/kit/buttons/Button'
import { PopupMenu } from '../shell/kit/choices/PopupMenu'
import { Tabs } from '../shell/kit/choices/Tabs'
import { useListKeys } from '../shell/kit/lists/use-list-keys'
import { notify } from '../shell/kit/notices/notify'
import { usePush } from '../shell/layout/live/use-push'
import { lockedSentence, useOwnerOnHost } from '../shell/layout/use-owner-on-host'
import { useRun } from '../shell/use-run'
import { useSearchFocus } from '../shell/words/use-search-focus'
import { type Layer, Layers } from './Layers'
import { ChosenInvoice } from './list/ChosenInvoice'
import { ChosenSupplier } from './list/ChosenSupplier'
import { Corner } from './list/Corner'
import { InvoiceListing } from './list/InvoiceListing'
import { useInvoices, useSuppliers } from './list/lists'
import { NothingChosen, type Road } from './list/NothingChosen'
import { SupplierListing } from './list/SupplierListing'
import { useLinks } from './use-links'

type View = 'suppliers' | 'invoices' | 'both'
type Chosen = { kind: 'supplier' | 'invoice'; id: number }

/** From whom the shop buys, and the invoices that came with the goods. */
export function SuppliersScreen() {
  const locked = useOwnerOnHost()
  const { busy, run } = useRun()
  const suppliers = useSuppliers()
  const invoices = useInvoices()
  const [view, setView] = useState<View>('suppliers')
  const [chosen, choose] = useState<Chosen>()
  const [layers, setLayers] = useState<readonly Layer[]>([])
  const supplierSearch = useRef<HTMLInputElement>(null)
  const invoiceSearch = useRef<HTMLInputElement>(null)
  const corner = useRef<HTMLButtonElement>(null)
  const entered = useRef((): boolean => false)
  /** An invoice has just been entered, and its dialog is gone from over another corner: who presses twice means that. */
  const isTurning = () => entered.current()

  // One of a kind: another invoice takes the place of the one that is open.
  const close = (...kinds: readonly Layer['kind'][]) =>
    setLayers(now => now.filter(({ kind }) => !kinds.includes(kind)))
  const open = (layer: Layer) => setLayers(now => [...now.filter(({ kind }) => kind !== layer.kind), layer])
  const [revision, setRevision] = useState(0)
  const reload = () => {
    setRevision(now => now + 1)
    suppliers.load()
    invoices.load()
  }

  const supplier = chosen?.kind === 'supplier' ? suppliers.rows?.find(({ id }) => id === chosen.id) : undefined
  const invoice = chosen?.kind === 'invoice' ? invoices.rows?.find(({ id }) => id === chosen.id) : undefined

  const sendXml = () => {
    if (locked) return notify(lockedSentence('Entrada de notas', locked), 'warning')
    return run('xml', async () => {
      const preview = await rendererApi.invoke('fiscal:purchase:preview')
      if (!preview.canceled) open({ kind: 'review', preview })
    })
  }
  const saveXml = (id: number) =>
    run('save', async () => {
      const answer = await rendererApi.invoke('fiscal:purchase:download', { id })
      if (!('canceled' in answer)) notify('XML salvo na pasta escolhida')
    })
  const savePage = () =>
    run('save', async () => {
      const ids = invoices.rows?.map(({ id }) => id)
      const answer = await rendererApi.invoke('fiscal:purchase:download-all', { ids })
      if ('canceled' in answer) return
      notify(`${answer.count} XML(s) exportado(s) com índice para ${answer.folderName || 'a pasta escolhida'}`)
    })

  useLinks({
    onSupplier: id => open({ kind: 'supplier', id }),
    onInvoice(id) {
      setView('invoices')
      open({ kind: 'invoice', id })
    },
    onNewInvoice() {
      setView('invoices')
      sendXml()
    },
  })
  // Taken back here or in another window: nobody corrects or enters any more what is gone.
  usePush('sync:data-updated', ({ removedInvoiceId }) => {
    if (!removedInvoiceId) return
    reload()
    if (!layers.some(layer => layer.kind === 'invoice' && layer.id === removedInvoiceId)) return
    close('invoice')
    // Whoever is about to remove it hears in that dialog what became of it.
    const removing = layers.some(layer => layer.kind === 'remove-invoice' && layer.invoice.id === removedInvoiceId)
    if (!removing) notify('Esta nota acabou de ser excluída em outra janela.', 'warning', 9000)
  })

  const listed = view === 'invoices' || (view === 'both' && chosen?.kind === 'invoice') ? invoices : suppliers
  const removal: Layer | undefined = supplier
    ? { kind: 'remove-supplier', supplier }
    : invoice && { kind: 'remove-invoice', invoice }
  useListKeys({
    search: listed === invoices ? invoiceSearch : supplierSearch,
    next: corner,
    turn: { page: listed.query.page, pages: listed.pages, go: page => listed.ask({ page }) },
    onClear: () => choose(undefined),
    onDelete: () => removal && !locked && open(removal),
  })
  useSearchFocus([view, supplier, invoice, suppliers.rows, invoices.rows], supplierSearch, invoiceSearch)

  const roads: Road[] = locked
    ? []
    : [
        {
          icon: KeyRound,
          label: 'Buscar pela chave',
          small: 'O XML completo vem da SEFAZ',
          onPress: () => open({ kind: 'key' }),
        },
        {
          icon: Camera,
          label: 'Ler fotos da nota',
          small: 'Quando só existe o papel',
          onPress: () => open({ kind: 'photos' }),
        },
        {
          icon: PencilLine,
          label: 'Lançar nota manual',
          small: 'Digitada item por item',
          onPress: () => open({ kind: 'purchase', purchase: { id: null, name: 'Nota sem fornecedor', manual: true } }),
        },
      ]
  const newSupplier = () => open({ kind: 'editor' })
  const tools = [
    ...roads.map(({ small, ...road }) => road),
    ...(locked
      ? []
      : [
          { icon: Plus, label: 'Novo fornecedor', onPress: newSupplier },
          { icon: FileSpreadsheet, label: 'Importar fornecedores e contas', onPress: () => open({ kind: 'sheets' }) },
        ]),
    ...(view === 'suppliers'
      ? []
      : [
          {
            icon: FileDown,
            label: 'Baixar XMLs desta página',
            disabled: !invoices.rows?.length || !!busy,
            onPress: savePage,
          },
        ]),
    { icon: RefreshCw, label: 'Atualizar', disabled: suppliers.loading || invoices.loading, onPress: reload },
  ]

  const label = (words: string, count: number | undefined) => (
    <>
      {words} <small>{count ?? '—'}</small>
    </>
  )
  return (
    <main className="split office with-sum">
      <div className="work supplier-lists">
        <header className="tools">
          <Tabs
            label="Visão de fornecedores e notas"
            value={view}
            tabs={[
              { value: 'suppliers', label: label('Fornecedores', suppliers.found?.total) },
              { value: 'invoices', label: label('Notas', invoices.found?.total) },
              { value: 'both', label: 'Ambos' },
            ]}
            onChange={view => {
              setView(view)
              choose(undefined)
            }}
          />
          {(supplier || invoice) && !locked && (
            <Button
              icon={FileUp}
              aria-label="Enviar XML da nota"
              title="Enviar XML da nota"
              disabled={!!busy}
              onClick={sendXml}
            >
              <span data-extra>Enviar XML da nota</span>
            </Button>
          )}
          <PopupMenu icon={Ellipsis} label="Outras entradas, importar e baixar" items={tools} />
        </header>
        {view !== 'invoices' && (
          <SupplierListing
            list={suppliers}
            field={supplierSearch}
            chosen={supplier?.id ?? 0}
            onChoose={({ id }) => choose({ kind: 'supplier', id })}
            onOpen={({ id }) => open({ kind: 'supplier', id })}
            onNew={locked ? undefined : newSupplier}
          />
        )}
        {view !== 'suppliers' && (
          <InvoiceListing
            list={invoices}
            field={invoiceSearch}
            chosen={invoice?.id ?? 0}
            onChoose={({ id }) => choose({ kind: 'invoice', id })}
            onOpen={({ id }) => open({ kind: 'invoice', id })}
          />
        )}
      </div>
      {supplier ? (
        <ChosenSupplier
          key={supplier.id}
          supplier={supplier}
          onClose={() => choose(undefined)}
          onPrices={() => open({ kind: 'prices', supplier })}
          onEdit={locked ? undefined : () => open({ kind: 'editor', supplier })}
          onPurchase={locked ? undefined : () => open({ kind: 'purchase', purchase: supplier })}
          onRemove={locked ? undefined : () => open({ kind: 'remove-supplier', supplier })}
        />
      ) : invoice ? (
        <ChosenInvoice
          key={invoice.id}
          invoice={invoice}
          onClose={() => choose(undefined)}
          onSave={() => saveXml(invoice.id)}
          onRemove={locked ? undefined : () => open({ kind: 'remove-invoice', invoice })}
        />
      ) : (
        <NothingChosen roads={roads} />
      )}
      <Corner
        ref={corner}
        chosen={supplier ? { supplier } : invoice && { invoice }}
        busy={busy === 'xml'}
        locked={locked}
        isTurning={isTurning}
        onSupplier={id => open({ kind: 'supplier', id })}
        onInvoice={id => open({ kind: 'invoice', id })}
        onSendXml={sendXml}
      />
      <Layers
        of={layers}
        locked={locked}
        revision={revision}
        open={open}
        close={close}
        onChanged={reload}
        onEntered={() => {
          entered.current = comingUp()
          setView('invoices')
          reload()
        }}
        onSendXml={() => isTurning() || sendXml()}
      />
    </main>
  )
}
