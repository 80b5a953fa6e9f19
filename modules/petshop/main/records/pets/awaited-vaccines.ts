import { isKept } from '../../frame/kept'

/** Nobody wants to read about an animal that is gone. */
export const isHere = (pet: string): string =>
  `${pet}.active = 1 AND ${isKept(`${pet}.`)} AND COALESCE(${pet}.deceased_at, '') = ''`

/**
 * The doses that a pet still waits for, as `v`, with the pet and its tutor, `p` and `c`; whoever reads them says until
 * when. A later dose of the same vaccine ends the waiting for the former one. The cross joins keep to this order: beginning
 * with the pets, of which most wait for nothing, takes five times as long.
 */
export const awaitedVaccines = `petshop_vaccinations v
  CROSS JOIN customer_pets p ON p.id = v.pet_id CROSS JOIN customers c ON c.id = p.customer_id
  WHERE v.next_due_date > '' AND v.status <> 'cancelled' AND ${isHere('p')} AND NOT EXISTS (
    SELECT 1 FROM petshop_vaccinations later WHERE later.pet_id = v.pet_id AND later.status <> 'cancelled'
      AND later.application_date > v.application_date AND pdv_fold(later.vaccine_name) = pdv_fold(v.vaccine_name))`
