export type CreditPrint = { ok: boolean; cancelled?: true; printerName?: string }

/** Prints a document of store credit, in one copy or two as the operator says. */
export async function printCreditDocument(_html: string): Promise<CreditPrint> {
  // TODO(credit): no document can be printed yet.
  return { ok: false }
}
