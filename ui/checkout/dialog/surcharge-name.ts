/*
 * Makes two texts for a surcharge: the full name takes both category and label into account, the
 * short one the category alone.
 */
import type { SaleDraft } from '../../pos/types'
import { SURCHARGE_CATEGORIES, surchargeCategory, surchargeLabel } from '../sale/adjustments'

type Surcharge = Pick<SaleDraft, 'surchargeCategory' | 'surchargeLabel'>

/** As it stands on the receipt. */
export const surchargeName = (draft: Surcharge): string => surchargeLabel(draft.surchargeCategory, draft.surchargeLabel)

/** For a button. */
export const surchargeShortName = (draft: Surcharge): string =>
  SURCHARGE_CATEGORIES[surchargeCategory(draft.surchargeCategory)].short
