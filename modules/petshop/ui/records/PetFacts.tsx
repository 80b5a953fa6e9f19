/*
 * Gives the lines on usable plans and on the next vaccine from one animal's record. They come
 * without a list around them: the caller must put them inside its own dl. Either half may come out
 * empty.
 */
import { storedList } from '../../../../common/json'
import { numberText } from '../../../../ui/shell/kit/fields/number-text'
import { Line } from '../../../../ui/shell/kit/figures/Line'
import { todayLocal } from '../../../../ui/shell/words/dates'
import type { PetRecord } from '../../main/records/pets/read'
import { DueDay } from './DueDay'
import { awaitedDoses, nearDay } from './pet-words'

/** What matters whenever the animal comes: credits that would pay for it today, and its next vaccine. */
export const PetFacts = ({ of }: { of: PetRecord }) => (
  <>
    <Plans of={of} />
    <NextVaccine of={of} />
  </>
)

function Plans({ of: { pet, plans } }: { of: PetRecord }) {
  const today = todayLocal()
  return plans
    .filter(({ customer_id, status, expires_on, credits_total, credits_used, pet_ids_json }) => {
      // Ids are made numbers because includes compares strictly: a stored "7" would not match 7.
      // An empty list means that the plan covers each animal of its tutor.
      const pets = storedList(pet_ids_json).map(Number)
      // A plan of whoever brought it before pays no more.
      const paysForIt = customer_id === pet.customer_id && (!pets.length || pets.includes(pet.id))
      // The day of expiry still counts. With 10 credits and 4 used the line says 6 de 10; with all
      // 10 used the plan is left out.
      return paysForIt && status === 'active' && expires_on >= today && credits_total > credits_used
    })
    .map(({ id, plan_name, expires_on, credits_total, credits_used }) => (
      <Line key={id} name={plan_name} hint={`créditos livres, até ${nearDay(expires_on)}`} strong>
        {numberText(credits_total - credits_used)} de {numberText(credits_total)}
      </Line>
    ))
}

function NextVaccine({ of: { pet, vaccinations } }: { of: PetRecord }) {
  const [next] = awaitedDoses(vaccinations)
  // An inactive animal shows no dose, even if one is awaited.
  if (!next || !pet.active) return null
  return (
    <Line name={next.vaccine_name} hint="próxima dose" strong>
      <DueDay of={next.next_due_date} />
    </Line>
  )
}
