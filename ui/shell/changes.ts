/** What differs from what is stored: typed back, it is no change. */
export const changesOf = <Values extends object>(draft: Partial<Values>, stored: Partial<Values>): Partial<Values> =>
  Object.fromEntries(
    Object.entries(draft).filter(([field, value]) => value !== stored[field as keyof Values]),
  ) as Partial<Values>
