/*
 * Tells the record lookup field how to search and re-read people, with one entry per kind of
 * receiver, all sharing the same texts and the 'operations:lookup' request.
 */
import { UserRound } from 'lucide-react'
import { textOf } from '../../../common/fields'
import type { PartyKind } from '../../../common/selling/cash'
import { rendererApi } from '../../shell/client'
import type { Lookup, LookupRecord } from '../../shell/kit/fields/RecordLookupField'

/**
 * An empty reference falls back to the id, as in 'Código 12'.
 */
const reference = (person: LookupRecord) => textOf(person.reference) || `Código ${person.id}`

/** How any person is chosen among those whom `find` finds. */
export const personLookup = {
  icon: UserRound,
  placeholder: 'Nome, documento ou código',
  details: reference,
  chosen: person => `${reference(person)} • cadastro vinculado`,
} satisfies Partial<Lookup>

type Linked = Exclude<PartyKind, 'other'>

function lookupOf(kind: Linked): Lookup {
  const ask = async (question: { search: string } | { id: number }) =>
    (await rendererApi.invoke('operations:lookup', { kind, ...question })).rows
  return {
    ...personLookup,
    find: search => ask({ search }),
    // The id is turned into a number for the request, and an answer without rows gives undefined.
    read: async id => (await ask({ id: Number(id) }))[0],
  }
}

/** The people whom money can go to. */
export const people: Record<Linked, Lookup> = {
  customer: lookupOf('customer'),
  supplier: lookupOf('supplier'),
  vendor: lookupOf('vendor'),
  employee: lookupOf('employee'),
}
