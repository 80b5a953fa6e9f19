/** How many rows a list answers with: 500 unless somebody asks for less or more, and never more than 2000. */
export const rowLimit = (asked: unknown): number => Math.min(2000, Math.max(1, Math.trunc(Number(asked)) || 500))
