/*
 * Holds the wording shared by the screens and the exported report; `Record` demands a heading for
 * each kind.
 */
import type { MemberKind } from '../../../../common/people/team-goals'
import type { TeamMonth } from './use-team-month'

export const peopleNames: Record<MemberKind, string> = { user: 'Funcionários', vendor: 'Vendedores' }

/** Whose sales the figures are made of. */
export const reachOf = ({ scope, vendorScope }: TeamMonth, kind: MemberKind): string =>
  kind === 'vendor' ? vendorScope : scope
