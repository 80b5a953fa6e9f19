/*
 * Lists the chosen photos in their order, each with its state and buttons to open, move or remove
 * it. The order lives in the reader: move and remove change its pages, and the list is drawn anew
 * from them. While the reader is busy the buttons are disabled, so positions stay as they are
 * during a reading.
 */
import { ArrowDown, ArrowUp, X } from 'lucide-react'
import type { InvoicePhotoPage } from '../../../common/purchasing/form'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { PageState } from './PageState'
import type { PhotoReader } from './use-photo-reader'

/** The pages as they follow on each other. */
export const PhotoOrder = ({ reader, onOpen }: { reader: PhotoReader; onOpen(at: number): void }) => (
  <ol className="photo-order">
    {reader.pages.map((page, at) => (
      <Page key={page.id} page={page} at={at} reader={reader} onOpen={() => onOpen(at)} />
    ))}
  </ol>
)

/**
 * A click from the keyboard has detail 0 and a first mouse click 1, so both remove the page; only
 * the further clicks of a double one are held back.
 */
function Page({
  page,
  at,
  reader: { pages, busy, move, remove },
  onOpen,
}: {
  page: InvoicePhotoPage
  at: number
  reader: PhotoReader
  onOpen(): void
}) {
  const number = at + 1
  return (
    <li>
      <button type="button" disabled={!!busy} onClick={onOpen}>
        <img src={page.thumbnail} alt={`Página ${number}: ${page.name}`} />
        <span className="two">
          <b>Página {number}</b>
          <small title={page.name}>{page.name}</small>
          <PageState page={page} />
        </span>
      </button>
      <IconButton
        icon={ArrowUp}
        title="Mover para cima"
        label={`Mover página ${number} para cima`}
        disabled={!!busy || !at}
        onClick={() => move(at, -1)}
      />
      <IconButton
        icon={ArrowDown}
        title="Mover para baixo"
        label={`Mover página ${number} para baixo`}
        disabled={!!busy || number === pages.length}
        onClick={() => move(at, 1)}
      />
      <IconButton
        icon={X}
        title="Remover página"
        label={`Remover página ${number}`}
        disabled={!!busy}
        // The second click of a double one would meet the next page.
        onClick={event => event.detail < 2 && remove(page.id)}
      />
    </li>
  )
}
