import { createContext, use } from 'react'
import type { Fields } from '../../common/fields'
import type { StoreTemplate } from '../../main/storefront/templates'
import type { StoreSection } from '../shell/words/orders/storefront'

/** With neither, the store is a catalogue whose orders go to the shop's WhatsApp. */
export type StoreKind = { readonly delivery: boolean; readonly online: boolean }

/** A store that sells online is called so, whatever else it does. */
export const kindNameOf = ({ delivery, online }: StoreKind) => (online ? 'online' : delivery ? 'delivery' : 'catalog')

/**
 * What all areas of the online store's screen share. Nothing holds before "Salvar e publicar". The fields of
 * `kit/record` work inside it, too.
 */
export type StoreForm = {
  /** The store's settings as they are being edited, by the cloud's own names, such as `trade_name`. */
  readonly config: Fields
  /** Puts a value into the form. It is sent with the next "Salvar e publicar". */
  set(field: string, value: unknown): void
  /** Edited here and not published yet. */
  isEdited(field: string): boolean
  readonly kind: StoreKind
  /** The looks that the store can have. */
  readonly templates: readonly StoreTemplate[]
  /** The site under which each store has its link. */
  readonly publicStoreBaseUrl: string
  /** Where customers find this one. */
  readonly publicUrl: string
  readonly created: boolean
  /** Leads to another area. */
  open(section: StoreSection): void
}

export const StoreFormContext = createContext<StoreForm | null>(null)

export function useStoreForm(): StoreForm {
  const form = use(StoreFormContext)
  if (!form) throw new Error('This belongs into the screen of the online store.')
  return form
}
