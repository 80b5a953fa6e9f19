import type { MemberKind } from '../../../../common/people/team-goals'

export const peopleNames: Record<MemberKind, string> = { user: 'Funcionários', vendor: 'Vendedores' }
