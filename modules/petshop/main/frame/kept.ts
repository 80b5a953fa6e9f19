/** A deleted record stays in its table, so that the other computers hear of it. */
export const isKept = (alias = '') => `COALESCE(${alias}deleted_at, '') = ''`
