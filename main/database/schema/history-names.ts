/** What the company's other registers sold lies on the Host in copies of the sales' own tables. */
export const hostCopyOf = (table: string): string => `host_${table}544`

/** The view that has a table's own rows and the copied ones. */
export const withHostCopy = (table: string): string => `history_${table}544`
