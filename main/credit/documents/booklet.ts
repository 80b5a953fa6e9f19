/** Saves a booklet as PDF among the shop's documents. */
export async function saveCreditBookletPdf(_creditSaleId: number): Promise<unknown> {
  // TODO(credit): the booklet has no page yet.
  return null
}
