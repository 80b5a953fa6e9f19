/*
 * Takes a paper invoice from its photos to a parsed result in one dialog. usePhotoReader holds the
 * pages and does the work; the dialog adds the step in view and hands the reader on to the parts
 * that show it. Control runs through the main button in the footer: add photos, read them, then
 * check, and a successful check calls onRead with the result. The third tab stays disabled, since
 * that step begins only after the result has been handed over.
 */
import './photos.css'
import { Camera, Plus } from 'lucide-react'
import { useState } from 'react'
import { type InvoicePhotoParseResult, mostPhotoPages } from '../../../common/purchasing/form'
import { Button } from '../../shell/kit/buttons/Button'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { confirmAction } from '../../shell/kit/dialogs/confirm-action'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { pressCorner } from '../../shell/kit/dialogs/press-corner'
import { Head } from '../../shell/kit/figures/Head'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { Notice } from '../../shell/kit/notices/Notice'
import { PagePhoto } from './PagePhoto'
import { PageText } from './PageText'
import { PhotoOrder } from './PhotoOrder'
import { hasText, type PhotoReader, usePhotoReader } from './use-photo-reader'

type Step = 'order' | 'read'

/** A paper invoice becomes a purchase: its photos are put in order, read one by one, and checked in the purchase's form. */
export function PhotoReaderDialog({
  onClose,
  onRead,
}: {
  onClose(): void
  onRead(result: InvoicePhotoParseResult): void
}) {
  // onRead goes straight to the reader, which calls it once check has succeeded and only if the
  // dialog is still open.
  const reader = usePhotoReader(onRead)
  const { pages, at, turnTo, typed, busy, error, add } = reader
  const [step, go] = useState<Step>('order')
  // A page stands here only in the reading step, and its presence decides the marked tab, the
  // photo and the side section together. Without pages the reader's at is -1, so pages[at] is
  // undefined and the dialog falls back to the view for choosing photos.
  const page = step === 'read' ? pages[at] : undefined

  async function close() {
    // Only typed text asks for confirmation: photos and recognised text go without a question. A
    // refusal leaves the dialog as it is.
    if (!typed || (await confirmAction('Fechar a leitura? O texto que você digitou se perde.'))) onClose()
  }

  return (
    <Modal
      title="Ler nota por fotos"
      extraWide
      className="desk photo-reader"
      initialFocus=".next"
      onClose={close}
      onKeyDown={pressCorner}
      footer={
        <>
          <p className="quiet">
            {pages.length} de {mostPhotoPages} páginas
          </p>
          <Button disabled={!!busy} onClick={close}>
            Cancelar
          </Button>
          <Corner reader={reader} onRead={() => go('read')} />
        </>
      }
    >
      <div className="work">
        <nav className="tabs" aria-label="Etapas da leitura">
          <button type="button" aria-current={page ? undefined : 'step'} disabled={!!busy} onClick={() => go('order')}>
            <span className="tag">1</span> Fotografar e organizar
          </button>
          <button
            type="button"
            aria-current={page ? 'step' : undefined}
            disabled={!!busy || !pages.length}
            onClick={() => go('read')}
          >
            <span className="tag">2</span> Ler as páginas
          </button>
          <button type="button" disabled>
            <span className="tag">3</span> Conferir e registrar
          </button>
        </nav>
        {page ? (
          // The whole photo is for somebody who types: while the pages are read, they only pass by.
          <PagePhoto
            key={page.id}
            id={busy ? undefined : page.id}
            alt={`Página ${at + 1}: ${page.name}`}
            thumbnail={page.thumbnail}
          />
        ) : pages.length ? (
          <PhotoOrder
            reader={reader}
            onOpen={at => {
              // Both updates land in one render, so the reading step does not open on the page
              // seen before.
              turnTo(at)
              go('read')
            }}
          />
        ) : (
          <EmptyState
            icon={Camera}
            title="Selecione todas as páginas da nota"
            text={
              <>
                Exemplo: página 1 com os dados do fornecedor, páginas 2 e 3 com os produtos.
                <br />
                Use Ctrl para selecionar várias fotos de uma vez.
              </>
            }
          />
        )}
      </div>
      <section className="aside" aria-label="Leitura">
        {page ? (
          <PageText page={page} reader={reader} />
        ) : (
          <>
            <Head
              above="ENTRADA POR FOTOS"
              title="Uma nota. Todas as páginas."
              below="Adicione fotos legíveis da mesma nota, organize a sequência e confira os dados antes de registrar."
            />
            {pages.length > 0 && (
              <Button icon={Plus} disabled={!!busy || pages.length >= mostPhotoPages} onClick={add}>
                Adicionar fotos
              </Button>
            )}
            <small className="quiet">
              Fotografe a página inteira, de frente, com boa iluminação. Evite cortes e fotos repetidas. Revise nomes,
              unidades, quantidades e valores: a leitura pode precisar de correções.
            </small>
          </>
        )}
        {busy.startsWith('Lendo') && <Progress reader={reader} />}
        <Notice type="error">{error}</Notice>
      </section>
    </Modal>
  )
}

/**
 * Shown while busy begins with Lendo, so the reader's wording for a reading has to keep that
 * beginning. Words such as Organizando a nota bring no bar, because percent is moved by read
 * alone.
 */
const Progress = ({ reader: { busy, percent } }: { reader: PhotoReader }) => (
  <div className="reading" role="status">
    <span>
      {busy} <b>{percent}%</b>
    </span>
    <progress aria-label={busy} value={percent} max={100} />
    <small className="quiet">As fotos são lidas neste computador. Aguarde a conclusão de cada página.</small>
  </div>
)

/** What comes next: photos, their text, the invoice. */
function Corner({ reader, onRead }: { reader: PhotoReader; onRead(): void }) {
  // The cases are tried in order: without photos the step is add, with a page neither read nor
  // filled it is read, and otherwise it is check.
  const { pages, busy, add, read, check } = reader
  const shortcut = 'Ctrl+Enter'
  if (!pages.length)
    return (
      <NextStep
        shortcut={shortcut}
        busy={busy && `${busy}…`}
        hint="JPG, PNG, WEBP ou BMP · até 20 MB por foto"
        onClick={add}
      >
        Adicionar fotos
      </NextStep>
    )
  // Switches to the reading step as the work starts, so that the pages can be seen passing by when
  // read turns to them.
  const readAll = () => {
    onRead()
    read()
  }
  // A page is dealt with once it was read, even in vain, or has text. With one read, one typed and
  // one new page the third still calls for a reading, and the label speaks of pages without text,
  // since some were read already.
  if (!pages.every(page => page.read || hasText(page)))
    return (
      <NextStep shortcut={shortcut} busy={busy && `${busy}…`} onClick={readAll}>
        {pages.some(({ read }) => read) ? 'Ler páginas sem texto' : 'Ler todas as páginas'}
      </NextStep>
    )
  // Blank pages do not block the check: another try at them is offered beside it, and read skips
  // those that have text.
  return (
    <>
      {!pages.every(hasText) && (
        <Button disabled={!!busy} onClick={readAll}>
          Ler páginas sem texto
        </Button>
      )}
      <NextStep shortcut={shortcut} busy={busy && `${busy}…`} onClick={check}>
        Conferir nota completa
      </NextStep>
    </>
  )
}
