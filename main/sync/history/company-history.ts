import type { Fields } from '../../../common/fields'

/** A sale of another register as the Host's copy of the company's history has it. Reading from the copy renews it. */
export function saleInCompanyHistory(_uuid: string): Fields | null {
  // TODO(sync): the Host keeps no copy yet, so the cloud is asked.
  return null
}
