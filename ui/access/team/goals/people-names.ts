import type { MemberKind } from '../../../../common/team-goals'

export const peopleNames: Record<MemberKind, string> = { user: 'Funcionários', vendor: 'Vendedores' }
