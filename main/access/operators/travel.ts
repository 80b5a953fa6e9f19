import { users } from '../../database/schema/shop'
import type { Source } from '../../sync/people/master/travel'

/** Terminals take them over by a road of their own, which may send somebody home: see main/sync/people/operators.ts. */
export const operatorSource: Source = { section: 'operators', table: users, most: 5000 }
