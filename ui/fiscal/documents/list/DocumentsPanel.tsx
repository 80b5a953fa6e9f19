/*
 * Lays out the working page for fiscal documents: filters, table, figures, paging, a footer for
 * what is ticked, and the dialogs. The hook useFiscalDocuments owns the filters, the page found,
 * the ticks and the calls to the main process, while the panel itself holds nothing but the open
 * layer. A search replaces the page found, and the table, the cards and the paging are drawn from
 * that one result. Downloads, retries, analysis and exports run under the centre's busy state,
 * which disables the buttons that would start another.
 */
import { onShopClock } from '../../../shell/words/shop-clock'
import '../../../../assets/styles/office.css'
import '../documents.css'
import { ClipboardCopy, Ellipsis, FileSearch, RefreshCw, SearchX, Truck } from 'lucide-react'
import { useState } from 'react'
import { accessKeyOf, issueDateOf, partyNameOf, statusOf } from '../../../../common/fiscal/readers'
import { Button } from '../../../shell/kit/buttons/Button'
import { NextStep } from '../../../shell/kit/buttons/NextStep'
import { PopupMenu } from '../../../shell/kit/choices/PopupMenu'
import { PinAuthorizationDialog } from '../../../shell/kit/dialogs/PinAuthorizationDialog'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { Head } from '../../../shell/kit/figures/Head'
import { Tag } from '../../../shell/kit/figures/Tag'
import { EmptyState } from '../../../shell/kit/lists/EmptyState'
import { Pagination } from '../../../shell/kit/lists/Pagination'
import { RequestFailed } from '../../../shell/kit/lists/RequestFailed'
import { type Column, Table } from '../../../shell/kit/lists/Table'
import { formatDate } from '../../../shell/words/dates'
import { statusLabel } from '../../../shell/words/sale/labels'
import { useCentre } from '../../centre/centre'
import { copyFiscalText } from '../../sale/error-report'
import { CancelDialog } from '../dialogs/CancelDialog'
import { FiscalDocumentDetailDialog } from '../dialogs/FiscalDocumentDetailDialog'
import { ReturnDialog } from '../dialogs/ReturnDialog'
import { type Document, idOf, kindOf, nameOf, possible, reasonOf, toneOf } from '../document'
import { accountantSummaryText } from '../summary'
import { AccountantKpiCards } from './AccountantKpiCards'
import { Analysis } from './Analysis'
import { SearchBar } from './SearchBar'
import { useFiscalDocuments } from './use-documents'

/**
 * At most one dialog is open. Going from the detail to a return, a cancellation or a removal
 * replaces the detail, so closing the second dialog leads back to the list. The removal carries
 * ids instead of a document because it serves both one document from the detail and several ticked
 * rows.
 */
type Layer = { kind: 'detail' | 'cancel' | 'return'; document: Document } | { kind: 'hide'; ids: string[] } | null

/** The company's notes: to find one, to put it right, and to send them all to the accountant. */
export function FiscalDocumentsPanel() {
  // busy holds the name of the running action. The footer compares it with the names that the hook
  // passes to run, so 'export' and 'exportSelected' must be spelled alike in both places.
  const { busy, form, open } = useCentre()
  const documents = useFiscalDocuments()
  // found is undefined until the first answer and then keeps the last good page, even while the
  // next search runs or after it fails.
  const { found, filters, selected, searching, error } = documents
  const [layer, setLayer] = useState<Layer>(null)
  const close = () => setLayer(null)
  // For a return or a cancellation that went through. Without arguments the search stays on the
  // same page with the same filters, but it clears the ticks.
  const closeAndSearch = () => {
    close()
    documents.search()
  }
  // A tick alone doesn't qualify a row: with 5 ticked and 2 that possible() lets go, the button
  // shows 2 and only those ids reach the dialog.
  const removable = (found?.documents ?? []).filter(one => selected.has(idOf(one)) && possible(one).hide).map(idOf)

  const columns: Column<Document>[] = [
    {
      key: 'document',
      label: 'Documento',
      like: 'Nota 1042 / Série 1',
      // The date is tested before formatting, so a document without one gets a short text in its
      // place. For other directions the mark for incoming documents leaves nothing behind, since
      // React skips false.
      cell: document => (
        <span className="two">
          {nameOf(document)}
          <small className="quiet">
            {kindOf(document)} • {document.direction === 'incoming' && 'ENTRADA • '}
            {issueDateOf(document) ? formatDate(issueDateOf(document)) : 'Data não informada'}
          </small>
        </span>
      ),
    },
    {
      key: 'party',
      label: 'Cliente',
      like: 'Consumidor não',
      cell: document => <span className="party">{partyNameOf(document)}</span>,
    },
    {
      key: 'state',
      label: 'Situação e próximo passo',
      like: 'Autorizada, com a chave',
      // A reason takes the place of the access key, so a document with something to explain says
      // it and the others show their key. One without a status is labelled as pending.
      cell: document => (
        <div className="fiscal-why">
          <Tag type={toneOf(document)}>{statusLabel(statusOf(document) || 'pending')}</Tag>
          <small className={reasonOf(document) ? 'guidance' : 'party quiet'}>
            {reasonOf(document) || accessKeyOf(document)}
          </small>
        </div>
      ),
    },
    { key: 'total', label: 'Total', number: true, cell: ({ total }) => <b>{moneyText(total)}</b> },
    {
      key: 'next',
      label: '',
      number: true,
      like: 'Baixar XML',
      // A retry goes first: a document that allows both a retry and its XML offers just the retry,
      // and one that allows neither gets no button.
      cell: document =>
        possible(document).retry ? (
          <Button disabled={!!busy} onClick={() => documents.retryFiscalDocument(document)}>
            Reprocessar
          </Button>
        ) : (
          possible(document).xml && (
            <Button look="ghost" disabled={!!busy} onClick={() => documents.downloadXml(document)}>
              Baixar XML
            </Button>
          )
        ),
    },
  ]

  // The rows are those of the page in sight, and the total goes along because they may be just a
  // part of what was found. Before the first answer nothing is copied.
  const copySummary = () =>
    found &&
    copyFiscalText(
      accountantSummaryText(found.documents, { total: found.total, filters, config: form.config }),
      'Resumo fiscal copiado para enviar ao contador.',
    )

  // The failure view stands in for the table only while nothing has been loaded; after that the
  // old rows stay, and the hook reports a failed search as a notice unless it was quiet. A new
  // page size goes back to page 1, because page 8 may not exist any more: 80 documents fill 8
  // pages of 10 but just 2 pages of 50.
  return (
    <>
      <div className="work listing">
        <Head level={1} above="CENTRAL DO CONTADOR" title="Notas fiscais, XMLs e pendências">
          <span className="tools">
            <Button look="ghost" icon={Truck} onClick={() => open('purchases')}>
              Notas de entrada
            </Button>
            <PopupMenu
              icon={Ellipsis}
              label="Atualizar, analisar e copiar"
              items={[
                { icon: RefreshCw, label: 'Atualizar', onPress: () => documents.search() },
                {
                  icon: FileSearch,
                  label: 'Analisar erros',
                  disabled: !!busy || !found?.documents.length,
                  onPress: documents.analyze,
                },
                {
                  icon: ClipboardCopy,
                  label: 'Copiar resumo',
                  disabled: !found?.documents.length,
                  onPress: copySummary,
                },
              ]}
            />
          </span>
        </Head>
        <SearchBar of={documents} disabled={!!busy || searching} />
        <Analysis of={documents.analysis} onClose={documents.closeAnalysis} />
        <div className="rows fiscal-list documents">
          {error && !found ? (
            <RequestFailed error={error} onRetry={() => documents.search()} />
          ) : (
            <Table
              columns={columns}
              rows={found?.documents}
              rowKey={idOf}
              rowName={nameOf}
              selected={selected}
              onSelect={documents.setSelected}
              allName="Selecionar todos desta página"
              onOpen={document => setLayer({ kind: 'detail', document })}
              empty={
                <EmptyState
                  icon={SearchX}
                  title="Nenhum documento no período"
                  text="Altere os filtros ou emita a primeira nota."
                />
              }
            />
          )}
        </div>
        {found && (
          <div className="foot fiscal-foot">
            <AccountantKpiCards of={found} />
            <Pagination
              page={found.page}
              pages={found.pages}
              total={found.total}
              pageSize={found.pageSize}
              loading={searching}
              onPage={page => documents.search({ page })}
              onSize={pageSize => documents.search({ page: 1, pageSize })}
            />
          </div>
        )}
      </div>
      <footer>
        <Selected of={documents} />
        <Button look="ghost" disabled={!selected.size} onClick={() => documents.setSelected(new Set())}>
          Limpar seleção
        </Button>
        <Button
          disabled={!removable.length || !!busy}
          title={
            removable.length
              ? 'Excluir somente registros com erro, rejeitados ou cancelados'
              : 'Selecione registros com erro, rejeitados ou cancelados'
          }
          onClick={() => setLayer({ kind: 'hide', ids: removable })}
        >
          Excluir erros/canceladas ({removable.length})
        </Button>
        <NextStep
          busy={(busy === 'export' && 'Gerando pacote...') || (busy === 'exportSelected' && 'Gerando...')}
          disabled={!!busy}
          onClick={documents.exportAccountantPackage}
        >
          {selected.size ? `Baixar selecionadas (${selected.size})` : 'Baixar pacote do período'}
        </NextStep>
      </footer>
      {layer?.kind === 'detail' && (
        <FiscalDocumentDetailDialog
          of={layer.document}
          documents={documents}
          onClose={close}
          onReturn={document => setLayer({ kind: 'return', document })}
          onCancel={document => setLayer({ kind: 'cancel', document })}
          onHide={document => setLayer({ kind: 'hide', ids: [idOf(document)] })}
        />
      )}
      {layer?.kind === 'cancel' && <CancelDialog of={layer.document} onClose={close} onDone={closeAndSearch} />}
      {layer?.kind === 'return' && <ReturnDialog of={layer.document} onClose={close} onDone={closeAndSearch} />}
      {layer?.kind === 'hide' && (
        <PinAuthorizationDialog
          title="Excluir registro da lista fiscal"
          description="Os registros selecionados sairão desta lista no PDV. Documentos autorizados e XMLs continuam preservados no servidor fiscal."
          confirmLabel="Excluir da lista"
          danger
          onClose={close}
          onConfirm={async ({ pin }) => {
            // The ids were fixed when the dialog opened, so a refresh behind it changes none of
            // them. When hide rejects, for instance over a refused PIN, close is not reached and
            // the dialog stays open.
            await documents.hide(layer.ids, pin)
            close()
          }}
        />
      )}
    </>
  )
}

/** What is ticked; after a package was saved, where it is. */
function Selected({ of: { selected, saved } }: { of: ReturnType<typeof useFiscalDocuments> }) {
  // The line on the last package outlasts later searches, since only another saved package
  // replaces it; it is gone once the page is left.
  return (
    <p className="two">
      <strong>{selected.size} selecionado(s)</strong>
      <small className="quiet">
        {saved
          ? `Último pacote salvo: ${saved.fileName} • ${saved.count} documento(s) • ${onShopClock(saved.at).toLocaleString('pt-BR')}`
          : 'O ZIP respeita os filtros acima ou leva somente as notas selecionadas.'}
      </small>
    </p>
  )
}
