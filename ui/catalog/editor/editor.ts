import { createContext, useContext } from 'react'
import type { Edit } from '../../shell/kit/record/record'
import type { BarcodeLookupRun } from '../barcode/use-barcode-lookup'
import type { Category } from '../products/use-product-list'
import type { EditedProduct, EditorMode } from './product'

/** The product on the table, for every part of the editor. */
export type Editor = {
  product: EditedProduct
  /** As it was when the editor opened. */
  loaded: EditedProduct
  /** Lays these fields over the record; a function is given the latest one and answers the whole. */
  edit(change: Edit): void
  mode: EditorMode
  categories: readonly Category[]
  lookup: BarcodeLookupRun
  /** Puts another product into the editor. */
  openOther(id: number): void
}

export const EditorContext = createContext<Editor | null>(null)

export const useEditor = (): Editor => useContext(EditorContext)!
