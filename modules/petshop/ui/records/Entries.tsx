/*
 * Draws a list of entries, one line each. When there are none it shows the caller's words in an
 * empty state, or leaves the place blank if no words were given.
 */
import type { ReactNode } from 'react'
import { EmptyState } from '../../../../ui/shell/kit/lists/EmptyState'

/**
 * The id becomes the React key, so it must be unique within one list.
 */
export type Entry = { id: number; title: ReactNode; about?: ReactNode; side?: ReactNode }

/** What happened, or what belongs to somebody: a line each. */
export const Entries = ({ of: entries, empty }: { of: readonly Entry[]; empty?: string }) =>
  entries.length ? (
    <ul className="entries">
      {entries.map(({ id, title, about, side }) => (
        <li key={id}>
          <span className="two">
            <b>{title}</b>
            {about && <small className="quiet">{about}</small>}
          </span>
          {side}
        </li>
      ))}
    </ul>
  ) : (
    empty && <EmptyState title={empty} text="" />
  )
