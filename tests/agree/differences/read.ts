/*
 * Small readers shared by the comparisons: figures as text, rows of a till, products in the cloud.
 */
import type { Day, Till } from '../day'

export const said = (figures: unknown) => JSON.stringify(figures)

export type Row = Record<string, unknown>
export const rowsOf = ({ db }: Till, sql: string) => db.prepare<[], Row>(sql).all()

export const inCloud = ({ company }: Day) => [...company.account.catalog.values()].map(({ product }) => product)
