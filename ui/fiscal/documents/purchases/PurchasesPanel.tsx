/*
 * Lists the invoices received from suppliers and lets the user import an XML or save one again.
 * The rows come from one request made through useRequest; an import that goes through calls
 * reload, so the list is never edited in place. Import and download both go through the centre's
 * run, whose busy state disables their buttons, and the outcome is told in a notice.
 */
import '../../../../assets/styles/office.css'
import '../documents.css'
import { Copy, ReceiptText, ScrollText } from 'lucide-react'
import type { StoredInvoiceRow } from '../../../../main/invoices/archive/types'
import { rendererApi } from '../../../shell/client'
import { Button } from '../../../shell/kit/buttons/Button'
import { IconButton } from '../../../shell/kit/buttons/IconButton'
import { NextStep } from '../../../shell/kit/buttons/NextStep'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { Head } from '../../../shell/kit/figures/Head'
import { EmptyState } from '../../../shell/kit/lists/EmptyState'
import { RequestFailed } from '../../../shell/kit/lists/RequestFailed'
import { type Column, Table } from '../../../shell/kit/lists/Table'
import { notify } from '../../../shell/kit/notices/notify'
import { useRequest } from '../../../shell/request'
import { formatDate } from '../../../shell/words/dates'
import { formatQuantity3 } from '../../../shell/words/formats'
import { useCentre } from '../../centre/centre'
import { copyFiscalText } from '../../sale/error-report'

/**
 * Both the limit sent with the request and the mark for the footer's hint: 49 rows show none, 50
 * rows show it, as more may exist. The two uses must keep the same number.
 */
const most = 50

/** The files that suppliers sent, for the accountant. */
export function FiscalPurchasesPanel() {
  const { busy, run, open } = useCentre()
  const { data, error, reload } = useRequest('fiscal:purchase:list', { limit: most })
  // The answer is either the list itself or an object with rows; until it arrives there is nothing
  // to unwrap.
  const rows = data && ('rows' in data ? data.rows : data)

  const save = ({ id }: StoredInvoiceRow) =>
    run('download', async () => {
      // Saving a copy changes nothing in the list, so there is no reload here.
      const answer = await rendererApi.invoke('fiscal:purchase:download', { id })
      if (!('canceled' in answer)) notify(`XML de entrada salvo: ${answer.fileName || 'nota de compra'}`)
    })
  const enter = () =>
    run('import', async () => {
      const answer = await rendererApi.invoke('fiscal:purchase:import')
      // Checked first, because only an answer that wasn't cancelled has an invoice to read.
      if ('canceled' in answer) return
      const { number } = answer.invoice
      // A repeated import is told apart before applied is read, so received units are announced
      // for a new invoice alone.
      if (answer.alreadyImported)
        notify(`A NF-e ${number} já estava importada; o estoque não foi duplicado.`, 'info', 6000)
      else {
        const { items, receivedUnits } = answer.applied
        notify(
          `NF-e ${number} importada • ${items} item(ns) • ${formatQuantity3(receivedUnits)} unidade(s) recebida(s)`,
        )
      }
      // Runs after a new and a repeated import alike; a cancelled one has already returned.
      reload()
    })

  const columns: Column<StoredInvoiceRow>[] = [
    {
      key: 'number',
      label: 'Nota',
      like: 'NF 1042 / série 1',
      cell: ({ number, series, issue_date }) => (
        <span className="two">
          {`NF ${number || '—'} / série ${series || '—'}`}
          <small className="quiet">{issue_date ? formatDate(issue_date) : 'Sem data'}</small>
        </span>
      ),
    },
    {
      key: 'sender',
      label: 'Fornecedor',
      like: 'Uma distribuidora qualquer',
      // Falls from issuer to supplier to a plain word, so the cell has a name in each case.
      cell: ({ issuer_name, supplier_name, access_key }) => (
        <div className="fiscal-why">
          {issuer_name || supplier_name || 'Fornecedor'}
          <small className="party quiet">{access_key || 'Sem chave de acesso'}</small>
        </div>
      ),
    },
    { key: 'total', label: 'Total', number: true, cell: ({ total }) => <b>{moneyText(total)}</b> },
    {
      key: 'next',
      label: '',
      number: true,
      like: 'Baixar XML',
      // Copying needs nothing but the key and stays available while another action runs.
      // Downloading waits for that action and is closed to invoices with status 'manual'.
      cell: invoice => (
        <span className="purchase-actions">
          <IconButton
            icon={Copy}
            label="Copiar chave"
            disabled={!invoice.access_key}
            onClick={() => copyFiscalText(invoice.access_key, 'Chave da nota de compra copiada.')}
          />
          <Button look="ghost" disabled={!!busy || invoice.status === 'manual'} onClick={() => save(invoice)}>
            Baixar XML
          </Button>
        </span>
      ),
    },
  ]
  // An error replaces the table only when there are no rows to show.
  return (
    <>
      <div className="work listing">
        <Head
          level={1}
          above="NOTAS DE ENTRADA"
          title="XMLs recebidos de fornecedores"
          below="Baixe novamente o XML importado e envie junto ao movimento mensal."
        >
          <Button look="ghost" icon={ScrollText} onClick={() => open('documents')}>
            Documentos fiscais
          </Button>
        </Head>
        <div className="rows fiscal-list purchases">
          {error && !rows ? (
            <RequestFailed error={error} onRetry={reload} />
          ) : (
            <Table
              columns={columns}
              rows={rows}
              rowKey={({ id }) => id}
              empty={
                <EmptyState
                  icon={ReceiptText}
                  title="Nenhuma nota de entrada"
                  text="Importe o XML recebido do fornecedor para organizar compras e contabilidade."
                />
              }
            />
          )}
        </div>
      </div>
      <footer>
        <p className="quiet">{rows?.length === most && `As últimas ${most}. Todas estão em Fornecedores / Notas.`}</p>
        <NextStep busy={busy === 'import' && 'Importando...'} disabled={!!busy} onClick={enter}>
          Importar XML
        </NextStep>
      </footer>
    </>
  )
}
