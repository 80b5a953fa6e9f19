import { hasPermission } from '../../../../common/people/roles'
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
  sell: [],
} satisfies Record<string, readonly string[]>

export type PetRight = keyof typeof rights

/** Who: the holders of a right of the pet shop, or of a general one that includes it. */
export const byPetRight = <C extends Handler | Readonly<Record<string, Handler>>>(
  right: PetRight,
  channels: C,
): Ruled<C> =>
  byRule(
    operator => [right, ...rights[right]].some(code => hasPermission(operator, code)),
    `Este funcionário não possui a permissão ${right}. Libere a função no cadastro do funcionário.`,
    channels,
  )
