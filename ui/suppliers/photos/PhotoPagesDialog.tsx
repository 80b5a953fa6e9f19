/*
 * Shows the photos of an invoice one at a time, in a dialog with buttons and arrow keys for
 * turning. One dialog takes a stored invoice and asks for its pages by number; the other takes the
 * ids of photos and lets PagePhoto fetch them. Both keep the position themselves and share Pages
 * for the frame and the turning.
 */
import './photos.css'
import { type ReactNode, useState } from 'react'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { Loading } from '../../shell/kit/lists/Loading'
import { Notice } from '../../shell/kit/notices/Notice'
import { useRequest } from '../../shell/request'
import { PagePhoto } from './PagePhoto'
import { PageTurner } from './PageTurner'

/** The photos from which a stored invoice was entered. */
export function PhotoPagesDialog({ invoiceId, onClose }: { invoiceId: number; onClose(): void }) {
  const [at, turnTo] = useState(0)
  // The request counts pages from 1 and the state from 0: index 2 asks for page 3, yet its entry
  // is still found at index 2 of the answer.
  const pages = useRequest('purchase:photos:originals', { id: invoiceId, page: at + 1 })
  const page = pages.data?.[at]
  // An entry with neither image nor missing counts as still loading, unless the request failed:
  // then the notice stands alone.
  return (
    <Pages count={pages.data?.length ?? 0} name={page?.name} at={at} onTurn={turnTo} onClose={onClose}>
      <Notice of={pages} />
      {page?.image ? (
        <img className="page-photo" src={page.image} alt={`Nota, página ${at + 1}`} />
      ) : page?.missing ? (
        <EmptyState
          title="Foto indisponível neste computador."
          text="Consulte o computador onde a nota foi importada."
        />
      ) : (
        !pages.error && <Loading />
      )}
    </Pages>
  )
}

/** The photos of an invoice that is not registered yet. */
export function ChosenPagesDialog({ ids, onClose }: { ids: readonly string[]; onClose(): void }) {
  const [at, turnTo] = useState(0)
  // The assertion holds while ids has an entry at this position; Pages turns only within the
  // count.
  const id = ids[at]!
  return (
    <Pages count={ids.length} at={at} onTurn={turnTo} onClose={onClose}>
      <PagePhoto key={id} id={id} alt={`Nota, página ${at + 1}`} />
    </Pages>
  )
}

/** One page at a time: a photo takes megabytes. */
const Pages = ({
  count,
  name,
  at,
  onTurn,
  onClose,
  children,
}: {
  count: number
  name?: string
  at: number
  onTurn(at: number): void
  onClose(): void
  children: ReactNode
}) => (
  <Modal
    title="Páginas da nota"
    extraWide
    className="photo-pages"
    topLayer
    onClose={onClose}
    onKeyDown={event => {
      // Other keys add 0 and fall out below. At index 0 of three pages, ArrowRight gives 1, while
      // ArrowLeft gives -1 and is ignored.
      const to = at + ({ ArrowLeft: -1, ArrowRight: 1 }[event.key] ?? 0)
      if (to === at || to < 0 || to >= count) return
      event.preventDefault()
      onTurn(to)
    }}
  >
    {count > 0 && <PageTurner at={at} count={count} name={name} onTurn={onTurn} />}
    {children}
  </Modal>
)
