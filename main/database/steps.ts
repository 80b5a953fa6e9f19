import type { Db } from './connection'

/** One repeatable piece of schema or repair work. It runs at every opening and changes nothing the second time. */
export type SchemaStep = (db: Db) => void

/** What subsystems add to the schema, in order, after the tables themselves exist. */
export const schemaSteps: SchemaStep[] = []
