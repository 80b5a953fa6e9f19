/*
 * Lists the stored documents, adds new ones and opens the chosen one. The list is loaded whole and
 * searched here, unlike a list that is asked for page by page. Adding and opening run through
 * `useSteps`, which tells which step is under way and what went wrong; the list and the document
 * column each have their own. The corner button adds while nothing is chosen and opens the
 * document once one is.
 */
import { Plus, X } from 'lucide-react'
import { type Ref, useState } from 'react'
import { rendererApi } from '../../../../ui/shell/client'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { IconButton } from '../../../../ui/shell/kit/buttons/IconButton'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { EmptyState } from '../../../../ui/shell/kit/lists/EmptyState'
import type { Column } from '../../../../ui/shell/kit/lists/Table'
import { Notice } from '../../../../ui/shell/kit/notices/Notice'
import { useRequest } from '../../../../ui/shell/request'
import { formatDate, formatDateTimeShort } from '../../../../ui/shell/words/dates'
import { petStatusLabel } from '../../common/status-labels'
import type { DocumentListRow } from '../../main/papers/documents'
import { Listing } from '../frame/Listing'
import { Resting } from '../frame/Parts'
import { useListingKeys } from '../frame/use-listing-keys'
import type { Petshop } from '../frame/use-petshop'
import { useSteps } from '../frame/use-steps'
import { useWholeList } from '../frame/use-whole-list'
import { addDocument } from './add-document'
import { Bill } from './PaperColumn'

/**
 * Counts 1024 bytes to a kilobyte and keeps one decimal, with the Brazilian comma: 1536 bytes give
 * '1,5 KB'. There is no larger unit, so 15 MB read '15.360,0 KB'.
 */
const kilobytes = (bytes: number): string =>
  `${(bytes / 1024).toLocaleString('pt-BR', { minimumFractionDigits: 1, maximumFractionDigits: 1 })} KB`

/**
 * A missing tutor is named as such, while a missing pet is left out: 'Sem tutor • Rex' or just
 * 'Sem tutor'. Used in the list and above the title in the column.
 */
const belongsTo = ({ customer_name, pet_name }: DocumentListRow): string =>
  [customer_name || 'Sem tutor', pet_name].filter(Boolean).join(' • ')

const columns: Column<DocumentListRow>[] = [
  {
    key: 'document',
    label: 'Documento',
    like: 'Documento Pet Shop',
    cell: document => (
      <span className="two">
        <span>{document.title}</span>
        <small className="quiet">{belongsTo(document)}</small>
      </span>
    ),
  },
  {
    key: 'file',
    label: 'Arquivo',
    // The extension is stored apart from the file name and set in capitals for display only.
    cell: ({ file_name, file_extension, size_bytes, created_at }) => (
      <span className="two">
        <span>{file_name}</span>
        <small className="quiet">
          {file_extension.toUpperCase()} • {kilobytes(size_bytes)} • {formatDate(created_at)}
        </small>
      </span>
    ),
  },
  { key: 'status', label: 'Situação', cell: ({ status }) => petStatusLabel(status) },
]

/** Exams and other files of tutors and pets, kept on this computer. */
export function DocumentsPart({ screen }: { screen: Petshop }) {
  // The empty filter asks for the documents of all tutors and pets. The four texts returned for a
  // row are what a search can find it by; its status and dates are not among them.
  const list = useWholeList(screen, useRequest('petshop:documents:list', {}), row => [
    row.title,
    row.file_name,
    row.customer_name,
    row.pet_name,
  ])
  // 0 stands for no choice.
  const [chosenId, choose] = useState(0)
  // Looked up anew on each render, so a document that drops out of the rows also loses its column.
  const chosen = list.rows?.find(({ id }) => id === chosenId)
  // `busy` holds the name of the running step and is empty when none runs. The button above the
  // list is disabled during any step, while the corner one shows itself busy during 'add'.
  const { busy, step, failure } = useSteps('Documento')
  const { search, corner } = useListingKeys(list, chosen, () => choose(0))
  // Shared by the button above the list and the one in the corner, so both follow the same `busy`
  // and `failure`.
  const add = () => step('add', () => addDocument())
  // The key gives each document a column of its own, so the failure to open one is not shown
  // beside the next. A failure to add appears in the resting column.
  return (
    <>
      <Listing
        name="Documentos"
        className="petshop-papers"
        list={list}
        field={search}
        tools={
          <Button icon={Plus} disabled={busy !== ''} onClick={add}>
            Adicionar
          </Button>
        }
        columns={columns}
        chosen={chosenId}
        onChoose={choose}
        empty={
          <EmptyState
            title="Nenhum documento"
            text="PDF e imagens até 15 MB, com hash, acesso controlado e sem link público."
          />
        }
      />
      {chosen ? (
        <DocumentColumn key={chosen.id} document={chosen} corner={corner} onClose={() => choose(0)} />
      ) : (
        <>
          <Resting screen={screen}>
            <Notice type="error">{failure}</Notice>
          </Resting>
          <NextStep
            ref={corner}
            shortcut="Ctrl+Enter"
            busy={busy === 'add'}
            hint="PDF e imagens até 15 MB"
            onClick={add}
          >
            Adicionar
          </NextStep>
        </>
      )}
    </>
  )
}

/**
 * Shows one document and offers to open it. Its steps are named after the document's title, apart
 * from those of the list.
 */
function DocumentColumn({
  document,
  corner,
  onClose,
}: {
  document: DocumentListRow
  /**
   * Handed down from the list, so the same shortcut that adds a document opens it while this
   * column is drawn.
   */
  corner: Ref<HTMLButtonElement>
  onClose(): void
}) {
  const { id, title, created_at, size_bytes, expires_on } = document
  const { busy, step, failure } = useSteps(title)
  // The answer to the request is dropped, so `step` gets undefined from a successful opening. A
  // rejected request passes through to `step`, as nothing is caught here.
  const open = async () => {
    // Just the id is sent; finding the file and opening it is left to the other side of the call.
    await rendererApi.invoke('petshop:document:open', { id })
    return undefined
  }
  // A document without an expiry passes its empty value on, unformatted. The button is busy during
  // any step of this column, which so far means opening.
  return (
    <>
      <section className="aside" aria-label={title}>
        <Head above={belongsTo(document)} title={title}>
          <IconButton icon={X} label="Fechar" onClick={onClose} />
        </Head>
        <Notice type="error">{failure}</Notice>
        <Bill
          lines={[
            ['Arquivo', document.file_name],
            ['Tamanho', kilobytes(size_bytes)],
            ['Adicionado', formatDateTimeShort(created_at)],
            ['Validade', expires_on && formatDate(expires_on)],
          ]}
        />
      </section>
      <NextStep ref={corner} shortcut="Ctrl+Enter" busy={busy !== ''} onClick={() => step('open', open)}>
        Abrir
      </NextStep>
    </>
  )
}
