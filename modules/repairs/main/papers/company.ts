import { type Letterhead, letterhead } from '../../../../main/company/letterhead'

export type Company = Letterhead

/** Who repaired it, as its papers say. */
export const companyProfile = (): Company => letterhead('Minha assistência')
