/*
 * Draws a customer's vehicles or animals as one list that knows nothing of either. The caller
 * supplies the rows, the wording and a function that turns a row into name, description and icon.
 * Until rows arrive it shows loading or the failure with a retry; an empty list gets its own
 * message.
 */
import './asset-list.css'
import type { LucideIcon } from 'lucide-react'
import type { ComponentProps } from 'react'
import { Button } from '../../../shell/kit/buttons/Button'
import { Icon } from '../../../shell/kit/buttons/Icon'
import { EmptyState } from '../../../shell/kit/lists/EmptyState'
import { Loading } from '../../../shell/kit/lists/Loading'
import { RequestFailed } from '../../../shell/kit/lists/RequestFailed'
import { productImageUrl } from '../../../shell/words/products/product-image'

/**
 * The least a row must have: the id is its key in the list, and the path decides between photo and
 * icon.
 */
type Asset = { id: number; photo_path: string }

type Shown = {
  name: string
  /** What there is to say besides, in one quiet line. */
  about: string
  /** In place of a photo. */
  icon: LucideIcon
}

type ListProps<Row extends Asset> = {
  /** Undefined until they are read. */
  rows: readonly Row[] | undefined
  /**
   * Looked at only while there are no rows; an empty text means still loading.
   */
  error: string
  onRetry(): void
  loading: string
  empty: ComponentProps<typeof EmptyState>
  shown(row: Row): Shown
  /** "Histórico completo" */
  history: string
  /**
   * Disables the history button of every row, but not the edit buttons.
   */
  busy: boolean
  onHistory(row: Row): void
  /** Nothing for those who may only read. */
  onEdit: false | ((row: Row) => void)
}

/** The vehicles or animals of one customer, within their record. */
export function AssetList<Row extends Asset>({ rows, error, onRetry, loading, empty, ...entry }: ListProps<Row>) {
  // Undefined rows and an empty list are different answers, so this has to come before the length
  // is read.
  if (!rows) return error ? <RequestFailed error={error} onRetry={onRetry} /> : <Loading title={loading} />
  if (!rows.length) return <EmptyState {...empty} />
  const { shown, history, busy, onHistory, onEdit } = entry
  return (
    <ul className="entries customer-assets">
      {rows.map(row => {
        // The name is also the photo's alternative text.
        const { name, about, icon } = shown(row)
        // Without a usable address the icon takes the photo's place.
        const photo = productImageUrl(row.photo_path)
        return (
          <li key={row.id}>
            {photo ? (
              <img className="photo" src={photo} alt={name} />
            ) : (
              <span className="photo">
                <Icon of={icon} />
              </span>
            )}
            <span className="two">
              <b>{name}</b>
              <small className="quiet">{about}</small>
            </span>
            <Button look="ghost" disabled={busy} onClick={() => onHistory(row)}>
              {history}
            </Button>
            {onEdit && (
              <Button look="ghost" onClick={() => onEdit(row)}>
                Editar
              </Button>
            )}
          </li>
        )
      })}
    </ul>
  )
}
