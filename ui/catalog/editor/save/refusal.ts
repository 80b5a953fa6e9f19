import type { TabId } from '../tabs'

/** Why a product cannot be saved as it stands, and where one puts it right. */
export type Refusal = {
  message: string
  /** Missing where the refusal names no place. */
  tab?: TabId
  /** The name of the control that takes the focus. */
  field?: string
}

export type Refuse = (refusal: Refusal) => void
