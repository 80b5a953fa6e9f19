import { hasPermission, type PermissionKey, permissionLabels } from '../../../../common/people/roles'
import { byRule, type Ruled } from '../../../../main/access/guards'
import type { Handler } from '../../../../main/frame/registration'

/** The pet shop's own rights, each with the general ones that include it. */
const rights = {
  petshop_view: ['customers', 'sell'],
  petshop_tutors_edit: ['customers'],
  petshop_pets_edit: ['customers'],
  petshop_agenda_edit: ['sell'],
  petshop_plans_edit: ['settings'],
  petshop_contracts_edit: ['settings'],
  petshop_documents_view: ['customers'],
  petshop_documents_edit: ['customers'],
  petshop_notifications_view: ['customers'],
  petshop_notifications_edit: ['settings'],
  petshop_notifications_send: ['customers'],
  petshop_reports: ['reports'],
  petshop_veterinary_view: ['customers'],
  petshop_veterinary_edit: [],
  petshop_prescriptions_issue: [],
  sell: ['sell'],
} satisfies Record<string, readonly PermissionKey[]>

export type PetRight = keyof typeof rights

/** Names what an employee can be given: the pet shop's own rights are not among it. */
function refusalOf(right: PetRight): string {
  const names = rights[right].map(code => `“${permissionLabels[code]}”`).join(' ou ')
  return names
    ? `Este funcionário não possui a permissão ${names}. Libere a função no cadastro do funcionário.`
    : 'Somente o proprietário ou um administrador pode concluir esta operação.'
}

/** Who: the holders of a right of the pet shop, or of a general one that includes it. */
export const byPetRight = <C extends Handler | Readonly<Record<string, Handler>>>(
  right: PetRight,
  channels: C,
): Ruled<C> =>
  byRule(operator => [right, ...rights[right]].some(code => hasPermission(operator, code)), refusalOf(right), channels)
