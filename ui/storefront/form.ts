import { createContext, use } from 'react'
import type { Fields } from '../../common/fields'
import type { StoreTemplate } from '../../main/storefront/templates'

/** With neither, the store is a catalogue whose orders go to the shop's WhatsApp. */
export type StoreKind = { readonly delivery: boolean; readonly online: boolean }

/** What all areas of the online store's screen share. Nothing holds before "Salvar e publicar". */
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
  /** Where customers find it. */
  readonly publicUrl: string
}

export const StoreFormContext = createContext<StoreForm | null>(null)

export function useStoreForm(): StoreForm {
  const form = use(StoreFormContext)
  if (!form) throw new Error('This belongs into the screen of the online store.')
  return form
}
