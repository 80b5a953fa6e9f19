/*
 * Loads one supplier by id and shows him in a dialog, with purchases, payables and invoices as
 * sections beside a profile that offers the next steps. The loaded detail feeds both sides:
 * partsOf turns its three lists into sections, and Profile takes the supplier row. Nothing is
 * edited here; the buttons either call back to the parent or open something through the contact
 * functions. Until the detail arrives the dialog shows a loading state, and a failed request
 * closes it with a notice.
 */
import { BookOpen, Globe, Mail, MessageCircle, Pencil, ShoppingCart, Tags } from 'lucide-react'
import { useEffect, useState } from 'react'
import { documentText } from '../../../common/documents'
import { textOf } from '../../../common/fields'
import { phoneText } from '../../../common/text'
import type { ResultOf } from '../../../main/program/channels'
import type { SupplierRow } from '../../../main/stock/suppliers/types'
import { Button } from '../../shell/kit/buttons/Button'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { MenuEntry } from '../../shell/kit/choices/MenuEntry'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { Initials } from '../../shell/kit/figures/Initials'
import { Line } from '../../shell/kit/figures/Line'
import { Tag } from '../../shell/kit/figures/Tag'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { Loading } from '../../shell/kit/lists/Loading'
import { type Column, Table } from '../../shell/kit/lists/Table'
import { notify } from '../../shell/kit/notices/notify'
import { type Section, Sections } from '../../shell/kit/record/Sections'
import { useRequest } from '../../shell/request'
import { formatDate } from '../../shell/words/dates'
import { statusLabel } from '../../shell/words/sale/labels'
import { openCatalog, phoneOf, writeEmail, writeWhatsApp } from '../contact'
import { nameOfPurchase } from '../list/lines'
import { useReloadOn } from '../list/use-reload-on'
import { Payables } from './Payables'
import { onRecordKey } from './record-keys'
import { addressLine } from './supplier'

/**
 * Derived from the channel's own result, so a change to what 'supplier:detail' returns shows up
 * here as a type error.
 */
type Detail = ResultOf<'supplier:detail'>
type PartId = 'purchases' | 'payables' | 'invoices'

/** What one can do from here. */
type Steps = {
  onPurchase(supplier: SupplierRow): void
  onEdit(supplier: SupplierRow): void
  onPrices(supplier: SupplierRow): void
  /**
   * Takes no supplier, unlike the other steps: the invoice file is sent without saying whose page
   * it was started from.
   */
  onSendXml(): void
  /** Why nothing can be changed here; empty where it can. */
  locked: string
}

/** One supplier whole: who he is, what was bought from him and what is owed for it. */
export function SupplierDetailView({
  id,
  revision,
  onClose,
  ...steps
}: Steps & {
  id: number
  /** Another one when it is to be read again. */
  revision: number
  onClose(): void
}) {
  // The request depends on the id alone. A supplier changed elsewhere keeps his id, which is why
  // the revision below has to trigger the reload.
  const { data, error, reload } = useRequest('supplier:detail', { id })
  useReloadOn(revision, reload)
  // Undefined stands for no open section, so the value can go straight to Sections and its onOpen.
  const [open, setOpen] = useState<PartId | undefined>('purchases')
  // Without a detail the dialog has nothing to show, so an error is handed to a notice, which
  // outlives the dialog, before closing. The effect also depends on onClose: a parent that passes
  // a new function while the error stands makes it run again.
  useEffect(() => {
    if (!error) return
    notify(error, 'error')
    onClose()
  }, [error, onClose])

  // Empty until the detail is there, so Ctrl and a number find no section to open while loading.
  // Ctrl+Enter does not depend on this list, as onRecordKey looks for the footer button instead.
  const parts = data ? partsOf(data) : []
  return (
    <Modal
      title={data?.supplier.name ?? 'Carregando fornecedor'}
      extraWide
      className={data ? 'desk supplier-detail' : 'supplier-detail'}
      initialFocus={data && 'summary'}
      onClose={onClose}
      onKeyDown={event => onRecordKey(event, parts, setOpen)}
      footer={
        <>
          <Button onClick={onClose} shortcut="Esc">
            Fechar
          </Button>
          <NextStep shortcut="Ctrl+Enter" disabled={!!steps.locked} hint={steps.locked} onClick={steps.onSendXml}>
            Enviar XML da nota
          </NextStep>
        </>
      }
    >
      {data ? (
        <>
          <div className="work">
            <Sections sections={parts} open={open} onOpen={setOpen} />
          </div>
          <Profile of={data.supplier} {...steps} />
        </>
      ) : (
        <Loading />
      )}
    </Modal>
  )
}

/**
 * Turns the three lists into sections of one shape. The heading holds the number of rows, so 4
 * purchases give '4' and an empty list gives 'Nenhuma'. Changes and faults stay at 0 because
 * nothing can be typed in this view.
 */
function partsOf({ purchases, payables, invoices }: Detail): Section<PartId>[] {
  const part = (id: PartId, title: string, rows: readonly unknown[], content: Section<PartId>['content']) => ({
    id,
    title,
    holds: rows.length ? String(rows.length) : 'Nenhuma',
    changes: 0,
    faults: 0,
    content,
  })
  // The order here is also the order of the keys: onRecordKey takes parts[number - 1], so Ctrl+2
  // opens the payables. Moving an entry moves its shortcut with it.
  return [
    part('purchases', 'Compras com o fornecedor', purchases, <Purchases of={purchases} />),
    part('payables', 'Contas a pagar', payables, <Payables of={payables} />),
    part('invoices', 'Notas fiscais de compra', invoices, <Invoices of={invoices} />),
  ]
}

/**
 * Kept outside the component because no column depends on props or state, so renders share one
 * array. Installments are shown as a factor: 3 becomes '3x'.
 */
const purchaseColumns: Column<Detail['purchases'][number]>[] = [
  { key: 'number', label: 'Nota', cell: nameOfPurchase },
  { key: 'entry', label: 'Entrada', cell: ({ entry_date }) => formatDate(entry_date) },
  { key: 'installments', label: 'Parcelas', number: true, cell: ({ installments }) => `${installments}x` },
  { key: 'status', label: 'Status', cell: ({ status }) => <Tag type="success">{statusLabel(status)}</Tag> },
  { key: 'total', label: 'Total', number: true, cell: ({ total }) => <b>{moneyText(total)}</b> },
]

/**
 * An empty list still goes to the Table, which is given its own empty state, whereas Payables and
 * Invoices return a sentence before building their list.
 */
const Purchases = ({ of: purchases }: { of: Detail['purchases'] }) => (
  <Table
    columns={purchaseColumns}
    rows={purchases}
    rowKey={({ id }) => id}
    empty={<EmptyState title="Sem compras registradas" text="" />}
  />
)

function Invoices({ of: invoices }: { of: Detail['invoices'] }) {
  if (!invoices.length) return <p className="quiet">Nenhum XML importado.</p>
  return (
    <dl className="bill">
      {invoices.map(({ id, number, series, access_key, issue_date, total }) => (
        <Line
          key={id}
          name={`NF ${textOf(number) || '—'}/${textOf(series) || '—'}`}
          hint={`${textOf(access_key) || 'Sem chave'} • ${formatDate(issue_date)}`}
          strong
        >
          {moneyText(total)}
        </Line>
      ))}
    </dl>
  )
}

/**
 * Shows who the supplier is and what can be done with him. The number in the title, the test that
 * disables WhatsApp and the number that is dialled all come from phoneOf, so they agree. When
 * locked holds a reason, new purchase and edit are left out, while contact, catalog and prices
 * stay available.
 */
function Profile({ of: supplier, locked, onPurchase, onEdit, onPrices }: Steps & { of: SupplierRow }) {
  // Website and catalog both open through openCatalog. The website is passed as a url alone, so a
  // stored catalog file cannot be opened in its place; the catalog entry passes path and url
  // together.
  const { website, catalog_path, catalog_url } = supplier
  return (
    <section className="aside" aria-label="Dados do fornecedor">
      <div className="profile">
        <Initials of={supplier.name} />
        <Head
          above={textOf(supplier.corporate_name) || documentText(supplier.document)}
          title={phoneText(phoneOf(supplier)) || 'Sem telefone'}
          below={textOf(supplier.contact_name) || 'Contato não informado'}
        />
      </div>
      <small className="quiet">{addressLine(supplier) || 'Endereço não informado'}</small>
      <div className="menu">
        <MenuEntry icon={MessageCircle} disabled={!phoneOf(supplier)} onClick={() => writeWhatsApp(supplier)}>
          WhatsApp
        </MenuEntry>
        {textOf(supplier.email) && (
          <MenuEntry icon={Mail} onClick={() => writeEmail(supplier)}>
            E-mail
          </MenuEntry>
        )}
        {textOf(website) && (
          <MenuEntry icon={Globe} onClick={() => openCatalog({ url: website })}>
            Site
          </MenuEntry>
        )}
        {(textOf(catalog_path) || textOf(catalog_url)) && (
          <MenuEntry icon={BookOpen} onClick={() => openCatalog({ path: catalog_path, url: catalog_url })}>
            Catálogo
          </MenuEntry>
        )}
        <MenuEntry icon={Tags} onClick={() => onPrices(supplier)}>
          Produtos e preços
        </MenuEntry>
        {!locked && (
          <>
            <MenuEntry icon={ShoppingCart} onClick={() => onPurchase(supplier)}>
              Nova compra
            </MenuEntry>
            <MenuEntry icon={Pencil} onClick={() => onEdit(supplier)}>
              Editar
            </MenuEntry>
          </>
        )}
      </div>
    </section>
  )
}
