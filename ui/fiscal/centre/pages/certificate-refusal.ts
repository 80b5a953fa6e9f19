/** Said at the password's own field. */
export const aboutPassword = (refusal: string): boolean => /senha/i.test(refusal)

/** What stays in sight; the technical half was said in passing. */
export const withoutDetail = (refusal: string): string => refusal.replace(/ Detalhe técnico:.*/s, '')
