import type { Refusal as RefusalOf } from '../../../shell/kit/record/record'
import type { TabId } from '../tabs'

/** Why a product cannot be saved as it stands, and where one puts it right. */
export type Refusal = RefusalOf<TabId>

export type Refuse = (refusal: Refusal) => void
